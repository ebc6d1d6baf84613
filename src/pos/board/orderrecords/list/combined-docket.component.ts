/*
 * Draws several orders of one table as a single docket. The heading, lines, total and payment chip
 * come from the merged bill, while the notes are gathered from the separate orders. The merged
 * bill is no order that could be acted on, so whatever staff do here is sent out through `act`
 * together with the newest real order. Nothing is saved in this component.
 */
import { ChangeDetectionStrategy, Component, computed, input, output } from '@angular/core';
import { type Docket, hasCustomersNote } from '#pos/orders';
import { type BillDocket, placeLabel } from '#records';
import { orderNumbers } from '#records/bills';
import { UiModule } from '#ui/controls';
import { type CardSetting, payChip } from '../docket/card-rules';
import { DocketLinesComponent } from '../docket/docket-lines.component';
import { DocketTotalComponent } from '../docket/docket-total.component';
import { NoteFieldComponent } from '../docket/note-field.component';
import type { CardAction } from './card-actions';

/** A table's unpaid orders as one docket. A note that is typed here goes to the newest of them. */
@Component({
  selector: 'app-combined-docket',
  imports: [UiModule, DocketLinesComponent, DocketTotalComponent, NoteFieldComponent],
  changeDetection: ChangeDetectionStrategy.OnPush,
  template: `
    @let docket = merged();
    @let order = newest();
    <article class="sv-docket state0">
      <header>
        <h3>{{ place() }}</h3>
        @if (docket.indexArr?.at(0); as index) {
          <span class="sv-mark">{{ index }}</span>
        }
        <small>{{ numbers() }}</small>
      </header>
      <app-docket-lines [lines]="docket.detail.item" [showsCategories]="!!setting().user?.admin" />

      @if (notes().length || docket.orderinfo.systemcomment || order?.noteDraft !== undefined) {
        <div class="sv-remark">
          <b>Order note</b>
          @for (note of notes(); track $index) {
            <span>- {{ note }}</span>
          }
          @if (docket.orderinfo.systemcomment; as note) {
            <span>{{ note }}</span>
          }
        </div>
        @if (order && order.noteDraft !== undefined) {
          <app-note-field
            [text]="order.noteDraft"
            (typed)="act.emit({ order, action: ['typeOrdernote', $event] })"
            (saved)="act.emit({ order, action: ['editordernote'] })"
          />
        }
      }

      <div class="sv-tear"></div>
      @if (order && !docket.detail.item.length) {
        <!-- All is cancelled: the newest order's foot tells by whom and when. -->
        <app-docket-total [docket]="order" [setting]="setting()" (act)="act.emit({ order, action: $event })" />
      } @else {
        <footer>
          <span class="sv-pay" [class]="chip().class"><ion-icon aria-hidden="true" [name]="chip().icon" />{{ chip().text }}</span>
          @if (docket.calcedtotal) {
            <strong class="sv-money"> Total : {{ docket.calcedtotal | price }}</strong>
          }
        </footer>
      }
    </article>
  `,
  styles: `
    :host {
      display: block;
    }
    .sv-remark {
      display: grid;
      gap: var(--sv-4);
      margin: var(--sv-8) 14px;
      overflow-wrap: anywhere;
    }
    app-docket-total {
      padding-bottom: var(--sv-12);
    }
    footer {
      align-items: center;
      justify-content: space-between;
    }
    strong {
      font-size: var(--sv-xl);
    }
  `,
})
export class CombinedDocketComponent {
  /**
   * Its `orderkeyArr` has to end with the newest order's key, since `newest` takes the last one.
   */
  readonly merged = input.required<BillDocket>();
  /** All of the table's orders, newest first. */
  readonly dockets = input.required<Docket[]>();
  readonly setting = input.required<CardSetting>();
  /**
   * The order sent is `newest` in every case; the action has the form that `CardActions` runs.
   */
  readonly act = output<{ order: Docket; action: CardAction }>();

  protected readonly place = computed(() => placeLabel(this.merged(), { noType: 'No Type', market: this.setting().market }));
  protected readonly numbers = computed(() => orderNumbers(this.merged()));
  protected readonly chip = computed(() => payChip(this.merged().orderinfo.paid));
  /**
   * An order without a comment gives an empty array, which `flatMap` drops. Three orders with 'No
   * salt' from the customer, no comment, and 'Birthday' from staff give 'By customer: No salt' and
   * 'Birthday'.
   */
  protected readonly notes = computed(() =>
    this.dockets().flatMap(docket => {
      const { comment } = docket.orderinfo;
      return comment && hasCustomersNote(docket) ? `By customer: ${comment}` : comment || [];
    }),
  );
  /**
   * With the keys ['a', 'b', 'c'] this is the docket 'c'. It is undefined when the bill has no
   * keys or that docket is not among `dockets`; the template then offers no note field, and shows
   * the plain footer even if no lines are left. An empty draft still opens the field, as only
   * undefined counts as closed.
   */
  protected readonly newest = computed(() => this.dockets().find(({ orderkey }) => orderkey === this.merged().orderkeyArr?.at(-1)));
}
