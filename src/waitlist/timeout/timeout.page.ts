import { Component, DestroyRef, inject, type OnInit } from '@angular/core';
import { Held } from '#platform';
import { Dialogs, type Inputs, useIcons } from '#ui';
import { UiModule } from '#ui/controls';
import * as waitlistIcons from '../icons';

useIcons(waitlistIcons);

/** Asks an idle guest whether they are still there, or shows a new guest their number. Either way it ends by itself, as "restart". */
@Component({
  selector: 'app-timeout',
  imports: [UiModule],
  templateUrl: './timeout.page.html',
  styleUrl: './timeout.page.scss',
})
export class TimeoutPage implements OnInit {
  declare readonly opensWith: Inputs<TimeoutPage, 'target', 'currNumber' | 'lastServing' | 'estimateTime'>;

  private readonly dialogs = inject(Dialogs);
  private readonly held = new Held(inject(DestroyRef));
  target: 'timeout' | 'done' = 'timeout';
  currNumber = '';
  lastServing = '';
  estimateTime = '';
  secondsLeft = 10;

  ngOnInit() {
    this.held.every('countdown', 1000, () => {
      if (--this.secondsLeft === 0) this.close('restart');
    });
  }

  close(role?: 'restart') {
    this.held.releaseAll();
    void this.dialogs.close(this, undefined, role);
  }
}
