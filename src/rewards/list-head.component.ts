/*
 * Draws the head of a list from its inputs and reports taps through its outputs. It holds no state
 * of its own: the parent decides which filter is chosen, and passes it back in after a tap. The
 * figures come as an object and are turned into label and value pairs for the template.
 */
import { ChangeDetectionStrategy, Component, computed, input, output } from '@angular/core';
import { UiModule } from '#ui/controls';

/**
 * `T` is the union of filter values, so that the filters, the chosen one and the tapped one of a
 * page are checked against each other.
 */
export interface ListFilter<T extends string> {
  value: T;
  text: string;
  color: string;
  icon: string;
}

/** What stands above a list of gift cards or vouchers: four figures, the page's own button, the guide and a filter for each state. */
@Component({
  selector: 'app-list-head',
  imports: [UiModule],
  template: `
    @if (rows(); as shown) {
      <dl>
        @for (row of shown; track row[0]) {
          <div class="sv-card">
            <dt class="sv-help">{{ row[0] }}</dt>
            <dd class="sv-num">{{ row[1] }}</dd>
          </div>
        }
      </dl>
      <ng-content />
    }
    <nav>
      <ion-button size="small" shape="round" color="light" (click)="guideTapped.emit()">
        <ion-icon slot="start" aria-hidden="true" [name]="guideIcon()" /> Guide
      </ion-button>
      <div>
        @for (filter of filters(); track filter.value) {
          <ion-button
            size="small"
            shape="round"
            [color]="filter.color"
            [fill]="chosen() === filter.value ? 'solid' : 'outline'"
            (click)="filterTapped.emit(filter.value)"
          >
            <ion-icon slot="start" aria-hidden="true" [name]="filter.icon" />{{ filter.text }}
          </ion-button>
        }
      </div>
    </nav>
  `,
  styles: `
    :host {
      display: contents;
    }
    dl {
      display: flex;
      flex-wrap: wrap;
      gap: var(--sv-8);
      margin: 0;
    }
    // Two in a row on a phone, or one where a sum needs it.
    .sv-card {
      flex: 1 1 40%;

      @media (min-width: 740px) {
        flex-basis: 20%;
      }
    }
    dd {
      margin: 0;
      font-size: var(--sv-xl);
      font-weight: 750;
    }
    nav,
    nav div {
      display: flex;
      flex-wrap: wrap;
      gap: var(--sv-8);
    }
    nav {
      justify-content: space-between;
    }
  `,
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class ListHeadComponent<T extends string> {
  /** By their labels. Without them, only the guide and the filters show. */
  readonly figures = input.required<Record<string, string | number> | undefined>();
  readonly filters = input.required<readonly ListFilter<T>[]>();
  /**
   * Null leaves every filter outlined. The one whose value equals this is filled.
   */
  readonly chosen = input.required<T | null>();
  readonly guideIcon = input.required<string>();
  /**
   * Sent for the filter that is already chosen too, so whether a second tap clears it is up to the
   * parent.
   */
  readonly filterTapped = output<T>();
  readonly guideTapped = output();

  /**
   * Stays undefined while there are no figures, which hides the projected content along with them.
   * An empty object still counts as figures and lets that content show. The label is also the
   * tracking key, and is unique because it was an object's key.
   */
  protected readonly rows = computed(() => this.figures() && Object.entries(this.figures()!));
}
