import { ChangeDetectionStrategy, Component, computed, input, output } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import type { HallRow } from '#records';
import { LongPressDirective } from '#ui';
import { LiveTextDirective } from '#ui/clock';
import { elapsed } from '../../serving/elapsed';
import { optionsText, unitsLeft, unitsServed } from '../../serving/rules';

/** One dish to carry out. Its position is the content, so that a row that only moves up is not drawn again. */
@Component({
  selector: 'app-hall-row',
  imports: [IonIcon, LiveTextDirective, LongPressDirective],
  templateUrl: './hall-row.component.html',
  styleUrl: './hall-row.component.scss',
  host: { class: 'sv-paper', '[class.priority]': 'row().priority', '(click)': 'opened.emit()' },
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class HallRowComponent {
  readonly row = input.required<HallRow>();
  readonly kitchenName = input(false);
  readonly showPax = input(false);
  readonly canPrint = input(false);
  readonly opened = output();
  readonly printed = output();
  readonly unitServed = output();
  readonly unitTakenBack = output();
  readonly served = output();

  readonly name = computed(() => (this.kitchenName() && this.row().item.name_kitchen) || this.row().item.menuname);
  readonly options = computed(() => optionsText(this.row().item));
  readonly left = computed(() => unitsLeft(this.row()));
  readonly isSplit = computed(() => unitsServed(this.row()) > 0);
  readonly waited = (now: Date) => elapsed(this.row().orderdate, now) || 'Waiting';
}
