/*
 * Offers the payment types and "No Filter", shows the current choice in red, and closes with the
 * tapped one and the role 'confirm', without which the history page ignores the answer.
 */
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
      @for (choice of choices; track choice.type) {
        <ion-item button [detail]="false" [lines]="$index === $count - 2 ? 'full' : 'none'" (click)="choose(choice.type)">
          <ion-icon slot="start" aria-hidden="true" [name]="choice.icon" />
          <ion-label [color]="(paytypefilter ?? '') === choice.type ? 'danger' : 'dark'">{{ choice.label }}</ion-label>
        </ion-item>
      }
    </ion-list>
  `,
})
export class PaytypeComponent {
  /**
   * `declare` creates no field at run time: both lines only give types to what goes in and comes
   * out.
   */
  declare readonly opensWith: Inputs<PaytypeComponent, never, 'paytypefilter'>;
  declare readonly closesWith: TenderType | '';

  private readonly dialogs = inject(Dialogs);

  paytypefilter?: TenderType;
  /**
   * The template compares `paytypefilter ?? ''` with each type, so '' marks "No Filter" when none
   * is set. It must stay last: the line drawn under the last but one sets it apart.
   */
  protected readonly choices = [...payTypes, { type: '' as const, label: 'No Filter', icon: 'close' }];

  choose(type: TenderType | '') {
    return this.dialogs.close(this, type, 'confirm');
  }
}
