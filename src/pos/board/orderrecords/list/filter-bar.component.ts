import { Component, input } from '@angular/core';
import { funnelOutline, options, time } from 'ionicons/icons';
import { useIcons } from '#ui';
import { UiModule } from '#ui/controls';
import type { Board } from '../../board';

useIcons({ funnelOutline, options, time });

@Component({
  selector: 'app-filter-bar',
  imports: [UiModule],
  template: `
    @let page = board();
    @let offersChips = !page.selectedtable && !page.showOngoingorder;
    <div>
      <ion-button color="dark" fill="clear" (click)="page.filteringAction(false)">
        <ion-icon slot="start" aria-hidden="true" [name]="page.showOngoingorder ? 'funnel' : 'funnel-outline'" />
        {{ page.showOngoingorder ? 'Filtered dockets' : 'All dockets' }}
      </ion-button>
      <ion-button class="end" color="dark" fill="clear" aria-label="Docket History" (click)="page.openDocketHistory()"
        ><ion-icon slot="icon-only" name="time"
      /></ion-button>
      @if (offersChips) {
        <ion-button color="dark" fill="clear" aria-label="Filter finished orders" (click)="page.toggleDoneFilter()">
          <ion-icon slot="icon-only" [name]="page.donefilterMore ? 'close' : 'options'" />
        </ion-button>
      }
    </div>
    @if (offersChips && page.donefilterMore) {
      <div>
        @if (page.gv.user?.developer) {
          <ion-chip
            role="button"
            [color]="page.paidfilter ? 'danger' : 'medium'"
            [outline]="!!page.paidfilter"
            (click)="page.selectPayFilter()"
          >
            {{ page.paidfilter === 'unpaid' ? 'UnPaid' : 'Paid' }}&nbsp;<small>(dev)</small>
          </ion-chip>
        }
        @for (chip of chips; track chip.kind) {
          @let isOn = page.selectedstate === chip.states;
          <ion-chip role="button" [color]="isOn ? 'danger' : 'medium'" [outline]="isOn" (click)="page.selectDoneFilter(chip.kind)">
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
  readonly board = input.required<Board>();
  protected readonly chips = [
    { kind: 'done', states: '0', label: 'Completed' },
    { kind: 'cancelled', states: '-1', label: 'Cancelled' },
  ] as const;
}
