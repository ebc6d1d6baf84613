import { Component, inject, type OnInit } from '@angular/core';
import { Dialogs, type Inputs } from '#ui';
import { UiModule } from '#ui/controls';
import type { PreparingTime } from '../orderrecords/moves/move-rules';

/** Picks a preparing time, or a delay, with one tap. */
@Component({
  selector: 'app-preparingtime',
  imports: [UiModule],
  templateUrl: './preparingtime.page.html',
  styleUrl: './preparingtime.page.scss',
})
export class PreparingtimePage implements OnInit {
  private readonly dialogs = inject(Dialogs);

  declare readonly opensWith: Inputs<PreparingtimePage, never, 'type'>;
  declare readonly closesWith: { time: PreparingTime; type?: string } | { setdone: true };

  type?: string;
  preparingtime: PreparingTime = 15;
  readonly times: PreparingTime[] = [5, 10, 15, 20, 25, 30, 40, 50, 60, 'asrequest'];

  ngOnInit() {
    if (this.type === 'delay') this.preparingtime = 5;
  }

  changeTime(time: PreparingTime) {
    this.preparingtime = time;
  }

  setTime(time: PreparingTime) {
    void this.dialogs.close(this, { time, type: this.type });
  }

  setdone() {
    void this.dialogs.close(this, { setdone: true });
  }

  close() {
    void this.dialogs.close(this);
  }
}
