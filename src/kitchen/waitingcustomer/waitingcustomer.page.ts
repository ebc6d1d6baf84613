import { Component, DestroyRef, inject } from '@angular/core';
import { documentText, options, settings } from 'ionicons/icons';
import { Held } from '#platform';
import type { HallRow, ServeHistoryEntry } from '#records';
import { askOnce, Dialogs, type Inputs, Messages, rich, useIcons } from '#ui';
import { UiModule } from '#ui/controls';
import { categoryFields, type HallOpener, HallSettings, typedCategories } from '../serving/hall-settings';
import { Serving } from '../serving/serving';
import { WaitingRowComponent } from './waiting-row.component';

useIcons({ documentText, options, settings });

export interface WaitingOpener extends HallOpener {
  waitingdata: HallRow[];
  menuDoneHistory: ServeHistoryEntry[];
}

/** A plain serving list of the rows that its opener keeps. Without an opener it is empty. */
@Component({
  selector: 'app-waitingcustomer',
  imports: [UiModule, WaitingRowComponent],
  templateUrl: './waitingcustomer.page.html',
  styleUrl: './waitingcustomer.page.scss',
  host: { class: 'sv-dark' },
})
export class WaitingcustomerPage {
  declare readonly opensWith: Inputs<WaitingcustomerPage, 'parent', 'categories'>;

  parent?: WaitingOpener;
  categories: { name: string }[] = [];

  private readonly messages = inject(Messages);
  private readonly serving = inject(Serving);
  private readonly settings = inject(HallSettings);
  private readonly dialogs = inject(Dialogs);
  private readonly held = new Held(inject(DestroyRef));

  close() {
    return this.dialogs.leave(this, '/home');
  }

  /** This list frees a paid order's table even in a shop that otherwise keeps it. */
  async singleMenuDone(row: HallRow) {
    if (this.parent) await this.serving.serve(row, this.parent.menuDoneHistory, true);
  }

  async showWaitingSetting() {
    const fields = categoryFields(await this.settings.currentSetting(this.parent));
    const names = this.categories.map(({ name }) => name).join(', ');
    const answer = await askOnce(this.held, 'setting', () =>
      this.messages.form({
        header: 'Hall Setting',
        cssClass: 'wide',
        message: rich`<b>1. Set Priority Categoires<br>2. Set Delist Categories</b><br><small>Your Categories : ${names}</small>`,
        fields,
        buttons: ['Cancel', 'Done'],
      }),
    );
    if (answer) await this.settings.saveHallSetting(this.parent, typedCategories(answer.values));
  }
}
