import { ChangeDetectionStrategy, Component, computed, inject, input, output, signal } from '@angular/core';
import { IonItemOption } from '@ionic/angular/ion-item-option';
import { IonItemOptions } from '@ionic/angular/ion-item-options';
import { IonItemSliding } from '@ionic/angular/ion-item-sliding';
import { DeviceStorage, type StorageKey } from '#platform';
import { OrderState, toDate } from '#records';
import { DateAgoPipe } from '#ui';
import { LiveTextDirective } from '#ui/clock';
import { UiModule } from '#ui/controls';
import { historyPlace } from '../dockets/wording';
import type { Station } from '../station/station';
import { historyLines } from './history-lines';
import type { HistoryDocket, KitchenHistory } from './history';

const SHOW_ONLY_SELECTED: StorageKey<boolean> = { name: 'showOnlySelected' };

const badges: Partial<Record<OrderState, { text: string; color: string }>> = {
  [OrderState.cancelled]: { text: 'Cancelled', color: 'medium' },
  [OrderState.done]: { text: 'Completed', color: 'dark' },
  [OrderState.ready]: { text: 'Ready', color: 'tertiary' },
};

/** The dockets that the shop's stations have finished last. A tap brings one back. */
@Component({
  selector: 'app-kds-history',
  imports: [UiModule, IonItemSliding, IonItemOptions, IonItemOption, LiveTextDirective],
  templateUrl: './docket-history.component.html',
  styleUrl: './docket-history.component.scss',
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class DocketHistoryComponent {
  readonly history = input.required<KitchenHistory>();
  readonly kdshistory = input.required<HistoryDocket[]>();
  readonly station = input.required<Station>();
  readonly kitchenName = input<boolean | undefined>();
  readonly closed = output();

  readonly showOnlySelected = signal(true);
  /** Times count from the order, not from its bump. */
  private readonly historyTimeToggle = signal(false);
  private readonly dateAgo = inject(DateAgoPipe);
  private readonly storage = inject(DeviceStorage);

  readonly rows = computed(() => {
    const station = this.showOnlySelected() ? this.station() : undefined;
    const fromOrder = this.historyTimeToggle();
    return this.kdshistory()
      .filter(({ detail }) => !station || detail.item.some(line => !station.hides(line)))
      .map(entry => {
        const since = toDate(fromOrder ? entry.orderinfo.orderdate : entry.kdsdoneDate);
        const age = () => this.dateAgo.transform(since);
        return { entry, age, place: historyPlace(entry), badge: badges[entry.detail.state], lines: historyLines(entry, station) };
      });
  });

  constructor() {
    void this.storage.get(SHOW_ONLY_SELECTED).then(on => this.showOnlySelected.set(on !== false));
  }

  toggleShowOnlySelected(on: boolean) {
    this.showOnlySelected.set(on);
    this.storage.save(SHOW_ONLY_SELECTED, on);
  }

  toggleHistoryTime(tap: Event) {
    tap.stopPropagation();
    this.historyTimeToggle.update(on => !on);
  }
}
