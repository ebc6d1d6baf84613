/*
 * Turns an order into rows for display, pairing each line with its state by index and working out
 * its amounts.
 */
import { lineKey, LineState, type Order, type OrderLine, placeLabel, shownOptions } from '#records';

export type ViewedOrder = Pick<Order, 'orderinfo' | 'detail' | 'itemstate'> & { shortno?: number | string | null };

export const placeOf = (order: ViewedOrder) => placeLabel(order, { unnamed: ['pickup', 'delivery', 'dinein'] });

/**
 * The plate's price counts only with an index of 0 or more, otherwise the menu price. What is not
 * a number becomes 0.
 */
const unitPrice = ({ selectedPlate, selectedPlateIdx, menuprice }: OrderLine) =>
  Number(selectedPlate && (selectedPlateIdx ?? -1) > -1 ? selectedPlate.price : menuprice) || 0;

/**
 * Title "Size" with names L and Hot reads "Size - L, Hot"; a price of 0.5 at quantity 2 gives 1.
 */
const optionsOf = (line: OrderLine) =>
  shownOptions(line).map(({ title, name, nameArr, price }) => ({
    text: [title, nameArr?.length ? nameArr.join(', ') : name].filter(Boolean).join(' - '),
    amount: Number(price) * line.quantity || 0,
  }));

/** Of a cancelled line only name, quantity and amount are left. */
export const docketLines = ({ detail, itemstate }: ViewedOrder) =>
  detail.item.map((line, index) => {
    const state = itemstate?.[lineKey(index)];
    const details = line.canceled ? undefined : { state, options: optionsOf(line), memo: line.comment };
    return { line, amount: unitPrice(line) * line.quantity || 0, isServed: state === LineState.served, ...details };
  });
