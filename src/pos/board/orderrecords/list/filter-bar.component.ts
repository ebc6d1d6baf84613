/*
 * Draws the bar of buttons over the dockets: the switch between filtered and all, the history, and
 * the chips for finished orders. It keeps no choice of its own; it reads `list` and `dayChoice`,
 * and taps call their methods. The chips need `donefilterMore`, no selected table and a day that
 * is not limited to ongoing orders.
 */
import { Component, inject, Input } from '@angular/core';
import { funnelOutline, options, time } from 'ionicons/icons';
import { GlobalVarService } from '#app';
import { useIcons } from '#ui';
import { UiModule } from '#ui/controls';
import type { DayChoice } from '../header/day-choice';
import type { CardActions } from './card-actions';
import type { ListChoice } from './list-choice';

useIcons({ funnelOutline, options, time });

/**
 * The developer's chip steps from no filter to paid, to unpaid and back to none. It reads 'Paid'
 * without a filter too, so only its colour and outline tell the two apart.
 */
@Component({
  selector: 'app-filter-bar',
  imports: [UiModule],
  template: `
    @let offersChips = !list.selectedtable && !dayChoice.day.showOngoingorder;
    <div>
      <ion-button color="dark" fill="clear" (click)="dayChoice.filteringAction(false)">
        <ion-icon slot="start" aria-hidden="true" [name]="dayChoice.day.showOngoingorder ? 'funnel' : 'funnel-outline'" />
        {{ dayChoice.day.showOngoingorder ? 'Filtered dockets' : 'All dockets' }}
      </ion-button>
      <ion-button class="end" color="dark" fill="clear" aria-label="Docket History" (click)="actions.openDocketHistory()"
        ><ion-icon slot="icon-only" name="time"
      /></ion-button>
      @if (offersChips) {
        <ion-button color="dark" fill="clear" aria-label="Filter finished orders" (click)="list.toggleDoneFilter()">
          <ion-icon slot="icon-only" [name]="list.donefilterMore ? 'close' : 'options'" />
        </ion-button>
      }
    </div>
    @if (offersChips && list.donefilterMore) {
      <div>
        @if (gv.user?.developer) {
          <ion-chip
            role="button"
            [color]="list.paidfilter ? 'danger' : 'medium'"
            [outline]="!!list.paidfilter"
            (click)="list.selectPayFilter()"
          >
            {{ list.paidfilter === 'unpaid' ? 'UnPaid' : 'Paid' }}&nbsp;<small>(dev)</small>
          </ion-chip>
        }
        @for (chip of chips; track chip.kind) {
          @let isOn = list.selectedstate === chip.states;
          <ion-chip role="button" [color]="isOn ? 'danger' : 'medium'" [outline]="isOn" (click)="list.selectDoneFilter(chip.kind)">
            {{ chip.label }}
          </ion-chip>
        }
      </div>
    }
  `,
  styles: `
    :host {
      display: block;
      margin-bottom: calc(-1 * var(--sv-8));
      padding: var(--sv-4) var(--sv-12) 0;
    }
    div {
      display: flex;
      gap: var(--sv-8);
    }
    ion-button {
      --padding-start: 10px;
      --padding-end: 10px;
    }
    ion-chip {
      margin-bottom: var(--sv-8);
    }
    .end {
      margin-inline-start: auto;
    }
  `,
})
export class FilterBarComponent {
  /**
   * The fields of this object change while the object stays the same, which `OnPush` would not
   * notice.
   */
  @Input({ required: true }) list!: ListChoice;
  @Input({ required: true }) dayChoice!: DayChoice;
  @Input({ required: true }) actions!: CardActions;
  protected readonly gv = inject(GlobalVarService);
  /**
   * A chip is lit when its `states` is exactly the list's `selectedstate`, so these texts must
   * match what `selectDoneFilter` sets. A second tap on a lit chip sets '0,-1', which lights
   * neither. `as const` keeps each `kind` narrow enough to be passed to that method.
   */
  protected readonly chips = [
    { kind: 'done', states: '0', label: 'Completed' },
    { kind: 'cancelled', states: '-1', label: 'Cancelled' },
  ] as const;
}
