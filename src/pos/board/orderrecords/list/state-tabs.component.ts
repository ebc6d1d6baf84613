import { Component, input } from '@angular/core';
import { UiModule } from '#ui/controls';
import type { Board } from '../../board';
import { type StateTab, stateTabs } from './selection';

@Component({
  selector: 'app-state-tabs',
  imports: [UiModule],
  template: `
    @let page = board();
    <div class="sv-tabs" role="tablist" [class.disabled]="page.selectedtable">
      @for (tab of tabs; track tab.key) {
        @let isOn = !page.selectedtable && page.selectedstate === tab.states;
        <button
          role="tab"
          [class]="'state' + tab.state"
          [class.on]="isOn"
          [class.blinking]="tab.key === 'neworder' ? page.customerorder_count.total > 0 : page.blinkingTab === tab.state"
          [attr.aria-selected]="isOn"
          (click)="choose(tab.key)"
        >
          <ion-icon aria-hidden="true" [name]="tab.icon" />
          <span>{{ tab.label }}</span>
          <b>{{ page.ordercount[tab.state] || '_' }}</b>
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
  readonly board = input.required<Board>();
  protected readonly tabs = Object.entries(stateTabs).map(([key, tab]) => ({ ...tab, key: key as StateTab }));

  protected choose(tab: StateTab) {
    if (this.board().POSTYPE === 'prepay') this.board().prepayPOStabclick(tab);
    else this.board().POSONtabClick(tab);
  }
}
