import { ChangeDetectionStrategy, Component, computed, input, model } from '@angular/core';
import type { CategorySalesEntry, GroupSalesEntry, SalesFigures } from '#records';
import { orderBy } from '#ui';
import { UiModule } from '#ui/controls';
import { DollarsPipe } from './dollars.pipe';
import { LongCardComponent } from './long-card.component';

/** The page keeps it, so that it lasts from one report to the next. */
export interface SalesDisplay {
  topselling: 'menus' | 'categories' | 'groupCategories';
  /** The one order of all lists, and of the exported file. */
  listup: 'menuname' | 'category' | 'count' | 'total' | 'ratio';
  ordering: 'asc' | 'desc';
  /** Rows show their category and options. */
  showcategory?: boolean;
  includePlates?: boolean;
  /** The card has its full height. */
  topSellingCollapsing?: boolean;
  topPlateCollapsing?: boolean;
  noSellingCollapsing?: boolean;
}

const VIEWS = {
  menus: { name: 'Menu', next: 'categories', nameKey: 'menuname', nothing: 'No  datas' },
  categories: { name: 'Category', next: 'groupCategories', nameKey: 'category', nothing: 'No category datas' },
  groupCategories: { name: 'Group', next: 'menus', nameKey: undefined, nothing: 'No group datas' },
} as const;

const ratioText = (ratio: number) => `${ratio > 0.1 ? ratio.toFixed(1) : ratio > 0.01 ? ratio.toFixed(2) : ratio || 0}%`;

/** What was sold, by item, category, group and plate, and what was not. Its content goes into the developers' panel. */
@Component({
  selector: 'app-item-sales',
  imports: [UiModule, DollarsPipe, LongCardComponent],
  changeDetection: ChangeDetectionStrategy.OnPush,
  templateUrl: './item-sales.component.html',
  styleUrl: './item-sales.component.scss',
})
export class ItemSalesComponent {
  readonly figures = input.required<SalesFigures>();
  readonly display = model.required<SalesDisplay>();
  readonly menuCount = input.required<number>();
  readonly isDeveloper = input.required<boolean>();
  readonly listsUnsold = input.required<boolean>();

  protected readonly view = computed(() => VIEWS[this.display().topselling]);
  protected readonly nextView = computed(() => VIEWS[this.view().next]);
  protected readonly isMenus = computed(() => this.display().topselling === 'menus');

  protected readonly menus = computed(() =>
    this.sorted(this.figures().moneyData.data).filter(({ plateitem }) => !plateitem || this.display().includePlates),
  );
  protected readonly plates = computed(() => this.sorted(this.figures().platenames));
  /** The categories or the groups. */
  protected readonly shares = computed(() => {
    const { moneyData, groupcatnames } = this.figures();
    const entries = { menus: [], categories: moneyData.catdata, groupCategories: groupcatnames }[this.display().topselling];
    return this.sorted<CategorySalesEntry | GroupSalesEntry>(entries).map(entry => ({
      ...entry,
      name: 'groupCate_name' in entry ? entry.groupCate_name : entry.category,
      ratioText: ratioText(entry.ratio),
      bar: entry.ratio > 0.1 ? entry.ratio : 0,
    }));
  });
  protected readonly count = computed(() => (this.isMenus() ? this.figures().moneyData.data : this.shares()).length);

  /** Neither of the first two views leads on to the other's empty list. */
  protected readonly offersSwitch = computed(() => {
    const { data, catdata } = this.figures().moneyData;
    const other = { menus: catdata, categories: data, groupCategories: undefined }[this.display().topselling];
    return !other || other.length > 0 || !this.count();
  });

  protected change(changes: Partial<SalesDisplay>) {
    this.display.update(display => ({ ...display, ...changes }));
  }

  protected switchView() {
    this.change({ topselling: this.view().next, includePlates: false, showcategory: false });
  }

  protected toggleDetail() {
    this.change({ showcategory: !this.display().showcategory });
  }

  /** Every tap turns the order round, also one on another column. */
  protected listupFunc(listup: SalesDisplay['listup'] | undefined) {
    if (listup) this.change({ listup, ordering: this.display().ordering === 'desc' ? 'asc' : 'desc' });
  }

  private sorted<Entry>(entries: Entry[]) {
    return orderBy(entries, this.display().listup, this.display().ordering);
  }
}
