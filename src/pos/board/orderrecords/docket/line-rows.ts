import { type ByLine, comboNumber, extraPrice, lineKey, type LineState, type OrderLine, type OrderLineExtra, shownOptions } from '#records';

const counted = (name: string | undefined, count = 1) => (count > 1 ? `${name} ×${count}` : (name ?? ''));

/** `countsChoices`: the marketplace counts a choice in `qty`. */
function optionRow(extra: OrderLineExtra, quantity: number, countsChoices: boolean) {
  const names = Array.isArray(extra.nameArr)
    ? extra.nameArr.map((name, at) => counted(name, extra.qtyArr?.[at])).join(', ')
    : counted(extra.name, countsChoices ? extra.qty : 1);
  return { title: extra.title, names, price: extraPrice(extra) * quantity };
}

/** An order's lines as a docket lists them. */
export function lineRows(lines: readonly OrderLine[], states?: ByLine<LineState>, countsChoices = false) {
  return lines.map((line, at) => {
    const { canceled, cancelreason, quantity, selectedPlate, menuprice } = line;
    return {
      line,
      number: at + 1,
      state: canceled ? undefined : states?.[lineKey(at)],
      price: (selectedPlate?.price ?? menuprice) * quantity,
      mainLine: line.printSeparateItem ? comboNumber(lines, line.sepKey) : undefined,
      startsCategory: line.category !== lines[at - 1]?.category,
      cancelText: !canceled ? '' : canceled === true ? 'Customer removed this menu' : `Shop: ${cancelreason || 'Order cancelled'}`,
      adjustments: Array.isArray(line.adjust) ? line.adjust.filter(Boolean) : [],
      options: canceled ? [] : shownOptions(line).map(extra => optionRow(extra, quantity, countsChoices)),
    };
  });
}
