import { Component, inject, Input } from '@angular/core';
import { handLeftOutline, megaphoneOutline } from 'ionicons/icons';
import type { CategoryAlert } from '#records';
import { Dialogs, type Inputs, useIcons } from '#ui';
import { UiModule } from '#ui/controls';

useIcons({ handLeftOutline, megaphoneOutline });

/** A category's notice, or the cart's for table orders that skip payment. */
export type ConsentNotice = Omit<CategoryAlert, 'type'> & { type: CategoryAlert['type'] | 'tablePaySkipAlert' };

/** Shows a shop's own notice and asks the customer to confirm it or to agree. */
@Component({
  selector: 'app-consentalert',
  imports: [UiModule],
  templateUrl: './consentalert.page.html',
  styleUrl: './consentalert.page.scss',
})
export class ConsentalertPage {
  declare readonly opensWith: Inputs<ConsentalertPage, 'alert'>;
  declare readonly closesWith: { agreement: true };

  @Input() alert?: ConsentNotice;

  private readonly dialogs = inject(Dialogs);

  close() {
    return this.dialogs.close(this);
  }

  /** Opened by its address, it has no notice. */
  protected goHome() {
    return this.dialogs.leave(this, '/home');
  }

  close_open() {
    return this.dialogs.close(this, { agreement: true });
  }
}
