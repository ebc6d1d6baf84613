import {
  categoriesOf,
  type Order,
  type OrderLine,
  type OrderType,
  presentCategory,
  type Shop,
  slugOf,
  type StationCategory,
  type StationSetup,
  type StationTable,
  tableNumber,
} from '#records';
import { isTable } from '#records/layout';

const orderTypes: OrderType[] = ['pickup', 'dinein', 'delivery'];

export const allCategories = (shop: Shop): StationCategory[] => categoriesOf(shop).map(category => ({ ...category, selected: true }));

export const allTables = ({ gridSet }: Shop): StationTable[] =>
  (gridSet ?? []).filter(isTable).map(({ tblno, name }) => ({ tblno, name, kdson: true }));

/** Everything, also what customers are not offered at the moment: staff go on taking such orders. */
export const shopDefaults = (shop: Shop): StationSetup => ({
  ordertype: orderTypes.map(type => ({ type, selected: true })),
  shopCate: allCategories(shop),
  tableSet: allTables(shop),
});

/** A stored set-up, with its categories as they are called now. The order types and tables that it lacks are the shop's. */
export const setupOf = ({ ordertype, shopCate, tableSet }: Partial<StationSetup>, shop: Shop): StationSetup => ({
  ordertype: ordertype?.length ? ordertype : shopDefaults(shop).ordertype,
  shopCate: (shopCate ?? []).map(category => ({ ...category, name: presentCategory(category.name, categoriesOf(shop)) })),
  tableSet: tableSet?.length ? tableSet : allTables(shop),
});

export const selectedOf = <T extends { selected?: boolean }>(choices: readonly T[] | undefined) =>
  (choices ?? []).filter(({ selected }) => selected);

export const isSameCategory = (a: string | undefined, b: string | undefined) => slugOf(a) === slugOf(b);

/** What one kitchen display receives. */
export class Station {
  readonly activeCate: StationCategory[];
  private readonly active: Set<string>;
  private readonly known: Set<string>;

  /** `name` is empty on a device with a set-up of its own. */
  constructor(
    readonly name: string,
    readonly setup: StationSetup,
    readonly shop: Shop,
  ) {
    this.activeCate = selectedOf(setup.shopCate);
    this.active = new Set(this.activeCate.map(({ name }) => slugOf(name)));
    this.known = new Set(setup.shopCate.map(({ name }) => slugOf(name)));
  }

  table(tableno: number | null | undefined) {
    return tableno == null ? undefined : this.setup.tableSet.find(({ tblno }) => tableNumber(tblno) === tableNumber(tableno));
  }

  /** A table that the station has never heard of counts as on: otherwise nobody would cook for it. */
  takesOrder({ orderinfo: { pickup }, detail }: Order) {
    if (!selectedOf(this.setup.ordertype).some(({ type }) => type === pickup)) return false;
    const tables = [detail.tableno, detail.tablenowas].filter(tableno => tableno != null).map(tableno => this.table(tableno));
    return pickup !== 'dinein' || !tables.length || tables.some(table => !table || table.kdson);
  }

  /** The menu item names this station among those that do not get it. */
  hides({ exp_kds }: OrderLine) {
    const names = String(exp_kds ?? '').split(',');
    return !!this.name && names.some(name => name.trim() === this.name);
  }

  /** What the shop calls the line's category now. It may have been ordered under another name. */
  categoryOf({ category }: Pick<OrderLine, 'category'>) {
    return presentCategory(category, categoriesOf(this.shop));
  }

  /** A typed line, or one of a category that was added later, goes to every station that cooks anything. */
  cooks(line: Pick<OrderLine, 'category'>) {
    const category = slugOf(this.categoryOf(line));
    return this.active.has(category) || (this.active.size > 0 && !this.known.has(category));
  }

  takesLine(line: OrderLine) {
    return this.cooks(line) && !this.hides(line);
  }

  /** Not a line that goes to every station, unless this one leaves no category to others. */
  owns(line: OrderLine) {
    return this.takesLine(line) && (this.active.has(slugOf(this.categoryOf(line))) || this.active.size === this.known.size);
  }
}
