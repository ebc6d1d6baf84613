import { ChangeDetectionStrategy, Component, computed, input, output, signal } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import type { HallRow } from '#records';
import { LiveTextDirective } from '#ui/clock';
import { elapsed } from '../serving/elapsed';
import { optionsText } from '../serving/rules';

/** One waiting dish, whose options and comment unfold by a tap. Its position is the content. */
@Component({
  selector: 'app-waiting-row',
  imports: [IonIcon, LiveTextDirective],
  template: `
    @let line = row().item;
    <span><ng-content /></span>
    <button class="dish" [attr.aria-expanded]="hasDetails() ? showoption() : null">
      <strong>{{ line.menuname }}</strong>
      @if (showoption()) {
        <span>{{ options() }}</span>
        <em>{{ line.comment }}</em>
      } @else if (hasDetails()) {
        <span class="marks">
          @if (options()) {
            <ion-icon name="options" aria-label="Has options" />
          }
          @if (line.comment) {
            <ion-icon name="document-text" aria-label="Has a comment" />
          }
        </span>
      }
    </button>
    <b>{{ line.quantity }}</b>
    <b>{{ row().title }}</b>
    <span>{{ row().remainitem }}</span>
    <span [appLiveText]="waited"></span>
    <button class="served" aria-label="Served" (click)="$event.stopPropagation(); served.emit()">
      <ion-icon name="checkmark" aria-hidden="true" />
    </button>
  `,
  styleUrl: './waiting-row.component.scss',
  host: { class: 'sv-paper', '(click)': 'itemdetailToggle()' },
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class WaitingRowComponent {
  readonly row = input.required<HallRow>();
  readonly served = output();

  readonly showoption = signal(false);
  readonly options = computed(() => optionsText(this.row().item));
  readonly hasDetails = computed(() => !!(this.options() || this.row().item.comment));
  readonly waited = (now: Date) => elapsed(this.row().orderdate, now) || 'Waiting';

  itemdetailToggle() {
    this.showoption.set(this.hasDetails() && !this.showoption());
  }
}
