/*
 * Draws one list of parties with a column head, an optional heading and a text for when it is
 * empty. The parent decides which parties are in it and in what order; this component sorts and
 * filters nothing. Settings pass down to the rows, and a row's control event passes up with the
 * row's position added. Rows are tracked by entry id, so a party that moves within the list keeps
 * its row.
 */
import { ChangeDetectionStrategy, Component, inject, input, model, output } from '@angular/core';
import { GlobalVarService } from '#app';
import type { ControlTarget } from '../../cnc/cnc.page';
import { PartyRowComponent } from './party-row.component';
import type { ListedEntry } from './rows';

/** The waiting, the completed or the cancelled parties of a day. */
@Component({
  selector: 'app-party-list',
  imports: [PartyRowComponent],
  changeDetection: ChangeDetectionStrategy.OnPush,
  template: `
    @if (heading() && entries().length) {
      <h2>{{ heading() }} {{ entries().length }}</h2>
    }
    <div class="sv-card">
      @if (entries().length) {
        <div class="head sv-help" aria-hidden="true">
          <span>No</span><span>Mobile No.</span><span>Time</span><span>No. of people</span><span>Pref</span><span>Status</span>
        </div>
      }
      @for (entry of entries(); track entry.id) {
        <app-party-row
          [entry]="entry"
          [customertype]="customertype()"
          [canCall]="canCall()"
          [developer]="developer"
          [(contactFormatting)]="contactFormatting"
          (control)="control.emit({ position: $index, target: $event })"
        />
      } @empty {
        <p class="sv-help">{{ nobody() }}</p>
      }
    </div>
  `,
  styles: `
    :host {
      --columns: 4.5rem minmax(8.5rem, 1fr) minmax(6rem, 0.8fr) minmax(8rem, 1.1fr) minmax(4rem, 1fr) 22rem;
      container-type: inline-size;
    }
    h2 {
      margin: var(--sv-8) var(--sv-4);
      font-size: var(--sv-l);
    }
    .sv-card {
      padding: 0;
      overflow: hidden;
    }
    .head {
      display: none;
      grid-template-columns: var(--columns);
      gap: var(--sv-12);
      padding: var(--sv-12) var(--sv-16);
      @container (min-width: 59rem) {
        display: grid;
      }
    }
    p {
      margin: var(--sv-32) var(--sv-16);
      text-align: center;
    }
  `,
})
export class PartyListComponent {
  readonly entries = input.required<ListedEntry[]>();
  /**
   * Left empty, no heading is drawn; nor is one drawn over an empty list.
   */
  readonly heading = input('');
  /** What stands in place of an empty list. */
  readonly nobody = input.required<string>();
  readonly customertype = input.required<string>();
  readonly canCall = input(false);
  /**
   * Bound both ways to every row, so when one row sets it, all rows and a parent bound to it
   * follow.
   */
  readonly contactFormatting = model(false);
  /**
   * The position is the row's index in entries when the event fires, so it has to be looked up in
   * the list that was passed in here, not in another of the day's lists.
   */
  readonly control = output<{ position: number; target: ControlTarget }>();

  /**
   * Read once when the component is created; a later change of user does not reach a list already
   * on screen.
   */
  protected readonly developer = !!inject(GlobalVarService).user?.developer;
}
