/*
 * Draws one button for each entry of stateTabs and passes a tap on to the list, which holds the
 * selection; the component keeps no state of its own. Counts come from the day and the blinking
 * from the moves.
 */
import { Component, Input } from '@angular/core';
import { UiModule } from '#ui/controls';
import type { BoardDay } from '../feed/board-day';
import type { OrderMoves } from '../moves/order-moves';
import { type ListChoice, type StateTab, stateTabs } from './list-choice';

/**
 * No tab is on while a table is selected, even if its states match. "New Order" blinks as long as
 * customer orders are counted, the other tabs when moves.blinkingTab names their state. A count of
 * 0 shows as '_'.
 */
@Component({
  selector: 'app-state-tabs',
  imports: [UiModule],
  template: `
    <div class="sv-tabs" role="tablist" [class.disabled]="list.selectedtable">
      @for (tab of tabs; track tab.key) {
        @let isOn = !list.selectedtable && list.selectedstate === tab.states;
        <button
          role="tab"
          [class]="'state' + tab.state"
          [class.on]="isOn"
          [class.blinking]="tab.key === 'neworder' ? day.customerorder_count.total > 0 : moves.blinkingTab === tab.state"
          [attr.aria-selected]="isOn"
          (click)="choose(tab.key)"
        >
          <ion-icon aria-hidden="true" [name]="tab.icon" />
          <span>{{ tab.label }}</span>
          <b>{{ day.ordercount[tab.state] || '_' }}</b>
        </button>
      }
    </div>
  `,
  styles: `
    :host {
      display: block;
    }
    .sv-tabs {
      display: flex;
      gap: min(var(--sv-8), 1.5vw);
    }
    button {
      position: relative;
      flex: 1 1 0;
      min-width: max-content;
      padding-inline: var(--sv-8);
      column-gap: var(--sv-4);
    }
    // A tab that asks for a look must not fade, so only a ring around it pulses.
    .blinking {
      animation: none;
      &::after {
        content: '';
        position: absolute;
        inset: -4px;
        border: 3px solid var(--state);
        border-radius: calc(var(--sv-r) + 4px);
        animation: sv-pulse 0.8s ease-in-out infinite alternate;
      }
    }
    @media (prefers-reduced-motion) {
      .blinking::after {
        animation: none;
      }
    }
  `,
})
export class StateTabsComponent {
  @Input({ required: true }) list!: ListChoice;
  @Input({ required: true }) day!: BoardDay;
  @Input({ required: true }) moves!: OrderMoves;
  /**
   * Object.entries types its keys as plain strings, hence the cast. The tabs appear in the order
   * in which stateTabs lists them.
   */
  protected readonly tabs = Object.entries(stateTabs).map(([key, tab]) => ({ ...tab, key: key as StateTab }));

  /**
   * The shop type decides what a second tap does: in a prepay shop it clears the states, elsewhere
   * the tab stays selected.
   */
  protected choose(tab: StateTab) {
    if (this.list.shop.POSTYPE === 'prepay') this.list.prepayPOStabclick(tab);
    else this.list.POSONtabClick(tab);
  }
}
