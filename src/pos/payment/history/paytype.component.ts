import { Component, inject } from '@angular/core';
import type { TenderType } from '#records';
import { Dialogs, type Inputs } from '#ui';
import { UiModule } from '#ui/controls';
import { payTypes } from './pay-types';

/** Asks which kind of payment the history is to list. */
@Component({
  selector: 'app-paytype',
  imports: [UiModule],
  template: `
    <ion-list lines="none">
      @for (choice of payTypes; track choice.type) {
        <ion-item button [detail]="false" [lines]="$last ? 'full' : 'none'" (click)="choose(choice.type)">
          <ion-icon slot="start" aria-hidden="true" [name]="choice.icon" />
          <ion-label [color]="paytypefilter === choice.type ? 'danger' : 'dark'">{{ choice.label }}</ion-label>
        </ion-item>
      }
      <ion-item button [detail]="false" (click)="choose('')">
        <ion-icon slot="start" aria-hidden="true" name="close" />
        <ion-label [color]="paytypefilter ? 'dark' : 'danger'">No Filter</ion-label>
      </ion-item>
    </ion-list>
  `,
})
export class PaytypeComponent {
  declare readonly opensWith: Inputs<PaytypeComponent, never, 'paytypefilter'>;
  declare readonly closesWith: TenderType | '';

  private readonly dialogs = inject(Dialogs);

  paytypefilter?: TenderType;
  protected readonly payTypes = payTypes;

  choose(type: TenderType | '') {
    return this.dialogs.close(this, type, 'confirm');
  }
}
