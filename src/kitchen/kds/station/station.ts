import {
  categoriesOf,
  type Order,
  type OrderLine,
  type OrderType,
  type Shop,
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

/** A stored set-up; the order types and tables that it lacks are the shop's. */
export const setupOf = ({ ordertype, shopCate, tableSet }: Partial<StationSetup>, shop: Shop): StationSetup => ({
  ordertype: ordertype?.length ? ordertype : shopDefaults(shop).ordertype,
  shopCate: shopCate ?? [],
  tableSet: tableSet?.length ? tableSet : allTables(shop),
});

export const selectedOf = <T extends { selected?: boolean }>(choices: readonly T[] | undefined) =>
  (choices ?? []).filter(({ selected }) => selected);

/** Categories are told apart whatever their case and blanks. */
const plain = (category: string | undefined) =>
  String(category ?? '')
    .toLowerCase()
    .replaceAll(' ', '');
export const isSameCategory = (a: string | undefined, b: string | undefined) => plain(a) === plain(b);

/** What one kitchen display receives. */
export class Station {
  readonly activeCate: StationCategory[];
  private readonly active: Set<string>;
  private readonly known: Set<string>;

  /** `name` is empty on a device with a set-up of its own. */
  constructor(
    readonly name: string,
    readonly setup: StationSetup,
  ) {
    this.activeCate = selectedOf(setup.shopCate);
    this.active = new Set(this.activeCate.map(({ name }) => plain(name)));
    this.known = new Set(setup.shopCate.map(({ name }) => plain(name)));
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

  /** A typed line, or one of a category that was added later, goes to every station that cooks anything. */
  cooks({ category }: Pick<OrderLine, 'category'>) {
    return this.active.has(plain(category)) || (this.active.size > 0 && !this.known.has(plain(category)));
  }

  takesLine(line: OrderLine) {
    return this.cooks(line) && !this.hides(line);
  }

  /** Not a line that goes to every station, unless this one leaves no category to others. */
  owns(line: OrderLine) {
    return this.takesLine(line) && (this.active.has(plain(line.category)) || this.active.size === this.known.size);
  }
}
