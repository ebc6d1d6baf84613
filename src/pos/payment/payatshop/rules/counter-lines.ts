// The lines that the counter itself adds or prices: plates, extra charges, dishes without a price.
import { type OrderLine, type PlateItem, randomKey, roundToCent, sumOf } from '#records';
import { isCounterLine } from '#records/bills';
import { activeLines, lineTotal } from '#records/lines';
import { withLineAdjust } from '#records/tenders';

const isOfPlate = (line: OrderLine, { key }: PlateItem) => !!line.plateitem && line.menukey === key;

export const plateCount = (lines: OrderLine[], plate: PlateItem) => sumOf(lines, line => (isOfPlate(line, plate) ? line.quantity : 0));

/** How many of the dishes came on this plate. */
export const servedOn = (lines: OrderLine[], { key }: PlateItem) =>
  sumOf(activeLines(lines), line => (line.selectedPlate?.key === key ? line.quantity : 0));

/** Those that staff have ordered, which leave the bill only with their order. */
export const orderedPlates = (lines: OrderLine[], plate: PlateItem) =>
  sumOf(lines, line => (isOfPlate(line, plate) && !isCounterLine(line) ? line.quantity : 0));

/** The lines with that many plates in all. What was not ordered stands on one line. */
export function withPlates(lines: OrderLine[], plate: PlateItem, count: number): OrderLine[] {
  const ordered = orderedPlates(lines, plate);
  const quantity = Math.max(count - ordered, 0);
  if (quantity === plateCount(lines, plate) - ordered) return lines;
  const isCounted = (line: OrderLine) => isOfPlate(line, plate) && isCounterLine(line);
  const present = lines.find(isCounted);
  const line = present ?? plateLine(plate);
  const counted = quantity > 0 ? [retaken({ ...line, quantity, total: roundToCent(line.menuprice * quantity) })] : [];
  return present ? lines.flatMap(other => (other === present ? counted : isCounted(other) ? [] : [other])) : [...lines, ...counted];
}

const plateLine = ({ key, name, price, color }: PlateItem): OrderLine => ({
  menukey: key,
  menuname: name,
  menuprice: Number(price) || 0,
  requirePrice: false,
  total: 0,
  category: 'Plate Item',
  category_slug: 'plateitem',
  extra: [],
  quantity: 0,
  comment: null,
  imgthumb: null,
  plateitem: true,
  counted: true,
  platecolor: color,
});

/** The line's own adjustments, taken again of its new total. */
const retaken = (line: OrderLine) => line.adjust?.reduce<OrderLine>(withLineAdjust, { ...line, adjust: [] }) ?? line;

export const extraCharge = (name: string, price: number, num: number): OrderLine => ({
  randomkey: randomKey(),
  menuname: name || 'Additional Charge',
  category: 'Additional Charge',
  category_slug: 'additionalcharge',
  menuprice: price,
  num,
  quantity: 1,
  total: price,
  addlcharge: true,
});

export const needsPrice = (line: OrderLine) => !!line.requirePrice && line.totalWas == null && !line.canceled;

/** `amount` is for all units of `line`, without options. Whatever was cut from the same ordered line costs the same a unit. */
export function withPrice(lines: OrderLine[], line: OrderLine, amount: number): OrderLine[] {
  const menuprice = amount / (line.quantity || 1);
  const isSame = (other: OrderLine) =>
    needsPrice(other) && other.requirePriceKey === line.requirePriceKey && other.menuname === line.menuname;
  if (!lines.some(isSame)) return lines;
  return lines.map(other =>
    isSame(other) ? { ...other, menuprice, totalWas: other.total, total: lineTotal(menuprice, other.extra ?? [], other.quantity) } : other,
  );
}
