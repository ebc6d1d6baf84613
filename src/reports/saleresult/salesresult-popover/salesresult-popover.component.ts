/*
 * Turns a flat list of detail entries into groups for display, a batch at a time, and lets
 * categories be switched off. Entries pass through the category filter, then groupsOf, then a
 * slice as long as `drawn`, and get their time and icons last. Scrolling raises `drawn` and
 * tapping a category changes excludedCategories; the signals do the rest.
 */
import { ChangeDetectionStrategy, Component, computed, signal } from '@angular/core';
import { cardOutline, cashOutline, globeOutline, ticketOutline } from 'ionicons/icons';
import { type DetailEntry, ordinal, toDate } from '#records';
import { customGiftcard, type Inputs, useIcons } from '#ui';
import { UiModule } from '#ui/controls';
import { dateText } from '#ui/date-text';
import { frequentNames, groupsOf } from '../rules/details';

useIcons({ cardOutline, cashOutline, customGiftcard, globeOutline, ticketOutline });

/**
 * Payment types without an entry here give undefined and are shown without an icon.
 */
const ICONS: Partial<Record<string, string>> = {
  Cash: 'cash-outline',
  Card: 'card-outline',
  AppPaid: 'globe-outline',
  GiftCard: 'custom-giftcard',
  Voucher: 'ticket-outline',
};

/** A month may have thousands, so the rest is drawn as it is scrolled to. */
const DRAWN_AT_ONCE = 50;

/** "AM9:25 (6th)" */
const timeText = (time: Date | undefined) => (time ? `${dateText(time, 'ah:mm')} (${ordinal(time.getDate())})` : '');

/** The discounts, refunds or surcharges behind an amount, bill by bill. */
@Component({
  selector: 'app-salesresult-popover',
  imports: [UiModule],
  changeDetection: ChangeDetectionStrategy.OnPush,
  host: { '(scroll)': 'drawMore($event)' },
  templateUrl: './salesresult-popover.component.html',
  styleUrl: './salesresult-popover.component.scss',
})
export class SalesresultPopoverComponent {
  /**
   * Exists for the type checker alone: `declare` creates no field at run time.
   */
  declare readonly opensWith: Inputs<SalesresultPopoverComponent, 'parent' | 'detailList'>;
  parent!: { onPaymentDetailClick(entry: DetailEntry): unknown };
  /**
   * A plain field and no signal, so it has to be filled before the computed values are first read.
   * Replacing it later would not by itself make them run again.
   */
  detailList: DetailEntry[] = [];

  readonly excludedCategories = signal<(string | null)[]>([]);
  readonly frequentCategories = computed(() => frequentNames(this.detailList));
  private readonly drawn = signal(DRAWN_AT_ONCE);
  /**
   * Kept apart from `groups`, so that scrolling only takes a longer slice and doesn't filter and
   * group thousands of entries again.
   */
  private readonly allGroups = computed(() => groupsOf(this.getFilteredDetails()));
  /**
   * The first entry speaks for its whole group in time and payment types, so a group must never be
   * empty.
   */
  readonly groups = computed(() =>
    this.allGroups()
      .slice(0, this.drawn())
      .map(entries => ({
        entries,
        time: timeText(toDate(entries[0].createdDate)),
        tenders: (entries[0].paymethod ?? []).flatMap(type => (ICONS[type] ? [{ type, icon: ICONS[type] }] : [])),
      })),
  );

  drawMore({ target }: Event) {
    const { scrollTop, clientHeight, scrollHeight } = target as HTMLElement;
    // True when less than one screen height is left below the view. With a clientHeight of 600 and
    // a scrollHeight of 3000, that is from a scrollTop above 1800. The count may pass the number
    // of groups, which slice allows.
    const isNearEnd = scrollTop + 2 * clientHeight > scrollHeight;
    if (isNearEnd && this.drawn() < this.allGroups().length) this.drawn.update(count => count + DRAWN_AT_ONCE);
  }

  /**
   * Reads excludedCategories, which is what makes allGroups depend on it when called from there.
   */
  getFilteredDetails() {
    return this.detailList.filter(({ name }) => !this.excludedCategories().includes(name));
  }

  toggleCategory(name: string) {
    // Builds a new array each time, because a signal compares by reference and would not notice a
    // change made in place.
    this.excludedCategories.update(names => (names.includes(name) ? names.filter(other => other !== name) : [...names, name]));
  }
}
