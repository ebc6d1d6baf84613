import { inject } from '@angular/core';
import { Database } from '#platform';
import {
  categoriesOf,
  deepCopy,
  hasSameKey,
  isEqual,
  type MenuCategory,
  menuPath,
  mergedCopies,
  type Shop,
  shopPath,
  slugOf,
} from '#records';
import type { Categories } from './categories';
import { type CategoryEntry, entryFor, entryOf, storedCategory, storedIn } from './entries';
import { distinctGroups, keyedGroups } from './groups/group-rules';
import type { Grouping } from './groups/grouping';
import { defaultLimits, keyedLimits, rowOf, storedLimit } from './limits/limit-rows';
import type { TimeLimits } from './limits/time-limits';
import { type Arrangement, storedArrangement, storedLists } from './manager-inputs';

/** What the editing starts from. By it, a write tells what was edited here from what other devices have stored meanwhile. */
export class Opening {
  private readonly db = inject(Database);

  /** What was shown first. */
  private arrangement: Arrangement = {};
  /** As it was when the editing started. */
  shopAtOpening?: Shop;
  /** What was shown at the opening, or was stored from here since. What still equals it was not edited. */
  unedited!: ReturnType<Opening['shown']>;
  private fingerprintAtStart = '';
  /** Settles when the first read has ended, well or badly. */
  loaded: Promise<void> = Promise.resolve();

  constructor(
    private readonly categories: Categories,
    private readonly grouping: Grouping,
    private readonly timeLimits: TimeLimits,
  ) {}

  /** Shows the opener's data at once. It may be hours old, so the editing starts from what is stored. */
  async open(opener: Arrangement) {
    const { categories, grouping } = this;
    this.show(opener);
    try {
      const reading = this.db.currentList({ collection: menuPath(categories.key) }).catch(() => undefined);
      const [shop, items] = await Promise.all([this.storedShop(), reading]);
      if (this.untouched) {
        grouping.groupfunc_client = shop.groupfunc_client;
        this.show(storedArrangement(shop, items, opener, categories.menus));
      }
      this.completeFrom(shop);
      categories.shop = this.shopAtOpening = shop;
    } catch (error) {
      console.warn('The category manager works with what its opener had.', error);
    }
    categories.loading = false;
  }

  private show(arrangement: Arrangement) {
    const { categories, grouping, timeLimits } = this;
    this.arrangement = arrangement;
    // What the menu shows as "Other" are items without a category, which have nothing to arrange or rename.
    categories.entries = (arrangement.orderedCategories ?? []).filter(({ name }) => slugOf(name)).map(entryOf);
    grouping.groups = keyedGroups(arrangement.groupCate ?? []);
    grouping.plateRow.groupCate = deepCopy(arrangement.plateitemGroupCate ?? []);
    grouping.selectedGroup = grouping.groups[0];
    timeLimits.limits = keyedLimits(arrangement.limittime ?? defaultLimits).map(rowOf);
    timeLimits.happyHours = arrangement.happyhour?.map(rowOf);
    timeLimits.limitCounting();
    this.start();
  }

  private async storedShop(): Promise<Shop> {
    const { key } = this.categories;
    const shop = await this.db.current(shopPath(key));
    if (!shop) throw new Error(`There is no shop "${key}".`);
    return shop;
  }

  /** The shop as it is stored now, or else as it was when the manager opened. Without either, a write could erase what is unknown. */
  async currentShop(): Promise<Shop> {
    const { categories } = this;
    await this.loaded;
    try {
      const shop = await this.storedShop();
      if (!categories.shop) this.completeFrom(shop);
      return (categories.shop = shop);
    } catch (error) {
      if (categories.shop) return categories.shop;
      throw error;
    }
  }

  /** The first read that succeeds adds what the opener did not have, be it only the one before a write. */
  private completeFrom(shop: Shop) {
    const { arrangement, categories, grouping, timeLimits, untouched } = this;
    const { limittime } = storedLists(shop);
    categories.unlisted = categoriesOf(shop)
      .filter(category => !entryFor(categories.entries, category))
      .map(entryOf);

    if (!grouping.touched.has('groupfunc')) grouping.groupfunc = !!shop.groupCateFunc;
    if (!grouping.touched.has('groupfunc_client') && shop.groupfunc_client) grouping.groupfunc_client = true;
    if (!arrangement.plateitemGroupCate) {
      grouping.plateRow.groupCate = distinctGroups([...deepCopy(shop.plateitemGroupCate ?? []), ...grouping.plateRow.groupCate]);
    }
    if (!arrangement.groupCate?.length) this.completeGroups(shop);

    if (!arrangement.limittime && limittime) timeLimits.limits = keyedLimits(limittime).map(rowOf);
    timeLimits.limitCounting();

    categories.individualQRcategory = !!shop.individualQRcategory;
    if (categories.individualQRcategory) void categories.loadQrLinks();
    if (untouched) this.start();
  }

  private completeGroups({ groupCategories }: Shop) {
    const { categories, grouping } = this;
    const stored = groupCategories?.length ? groupCategories : undefined;
    const memberships = categories.everyEntry.flatMap(entry => entry.groupCate);
    grouping.groups = distinctGroups([...keyedGroups(stored ?? memberships), ...grouping.groups]);
    grouping.selectedGroup = grouping.groups[0];
    // A membership carries the count of the moment at which it was ticked.
    if (!stored) grouping.countGroupCate();
  }

  /** Nothing was edited since the opening. */
  get untouched() {
    return this.fingerprint === this.fingerprintAtStart;
  }

  /** What is shown now counts as unedited. */
  private start() {
    this.fingerprintAtStart = this.fingerprint;
    this.unedited = this.shown();
  }

  private get fingerprint() {
    const { groups, plateRow, groupfunc, groupfunc_client } = this.grouping;
    const entries = this.categories.entries.map(entry => ({ ...entry, alertOpened: undefined, hasIndividualCategory: undefined }));
    return JSON.stringify([entries, groups, plateRow, this.timeLimits.limits, groupfunc, groupfunc_client]);
  }

  /** A copy of what the manager shows, in the form in which it is stored. */
  shown() {
    const { grouping } = this;
    const settings = deepCopy({
      limittime: this.timeLimits.limits.map(storedLimit),
      groupCategories: grouping.groups,
      plateitemGroupCate: grouping.plateRow.groupCate,
      groupCateFunc: !!grouping.groupfunc,
      groupfunc_client: !!grouping.groupfunc_client,
    });
    const categories = new Map<CategoryEntry, MenuCategory>(this.categories.everyEntry.map(entry => [entry, storedCategory(entry)]));
    return { settings, categories };
  }

  /** Each of these fields of the shop as it was edited here, or else as another device has left it since the manager opened. Lists are merged by entry. */
  mergedSettings<Fields extends Shop>(own: Fields, shop: Shop): Fields {
    const { settings } = this.unedited;
    const fields = Object.entries(merged(own, settings, this.shopAtOpening, shop));
    const { limittime: limits, groupCategories: groups } = storedLists(shop);
    return {
      ...own,
      ...Object.fromEntries(fields.filter(([, value]) => value != null)),
      ...(own.limittime && limits && { limittime: mergedCopies(own.limittime, settings.limittime, keyedLimits(limits), hasSameKey) }),
      ...(own.groupCategories &&
        groups && { groupCategories: mergedCopies(own.groupCategories, settings.groupCategories, keyedGroups(groups), hasSameKey) }),
    };
  }

  /** The same for the fields of one category. */
  mergedCategory(entry: CategoryEntry, shop: Shop): MenuCategory {
    const [own, stored, opened] = [storedCategory(entry), storedIn(shop, entry), storedIn(this.shopAtOpening, entry)];
    if (!stored) return own;
    const unedited = this.unedited.categories.get(entry);
    return storedCategory(merged({ alert: undefined, ...own }, unedited, opened && storedCategory(opened), storedCategory(stored)));
  }
}

/** Each field of `own`, unless only another device has changed it. */
function merged<T extends object>(own: T, unedited: object | undefined, opened: object | undefined, stored: object): T {
  const at = (record: object | undefined, field: string) => (record as Record<string, unknown> | undefined)?.[field];
  const isTheirs = (field: string) => isEqual(at(own, field), at(unedited, field)) && !isEqual(at(stored, field), at(opened, field));
  return Object.fromEntries(Object.keys(own).map(field => [field, at(isTheirs(field) ? stored : own, field)])) as T;
}
