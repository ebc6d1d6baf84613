import { describe, expect, it } from 'vitest';
import { line } from '#testing/records';
import type { CartEntry, TableCell } from '..';
import { buildOrder, type Orderer, orderNumber, type Sale, saleTotals } from '.';

type Case = Partial<Omit<Sale, 'entry'>> & Partial<CartEntry> & { items?: number };

function sale({ items = 20, pickup = 'pickup', table, byCard = true, flatSmallFee, shop = {}, ...entry }: Case): Sale {
  return { entry: { shopkey: 'cafe1', item: [line({ menuprice: items })], ...entry }, shop, pickup, table, byCard, flatSmallFee };
}

const fee = (customerFeeRate?: number) => ({ customer_options: { addProcessingFee: true, customerFeeRate } });
const atTable = { pickup: 'dinein', table: '12' } as const;
const layout = (cell: Partial<TableCell>) => ({ gridSet: [{ tblno: 12, ...cell } as TableCell] });
const plates = [
  line({ menuprice: 20 }),
  line({ menuprice: 0, quantity: 2, selectedPlate: { key: 'a', name: 'Red', color: 'red', price: 1 } }),
];

describe('the total of a sale', () => {
  it.each<[string, Case, number]>([
    ['takes the fee on top of the surcharge', { surcharge: 10, ...fee() }, 23.1],
    ['has no fee at the counter', { surcharge: 10, ...fee(), byCard: false }, 22],
    ['surcharges plates too', { surcharge: 10, item: plates }, 24.2],
    ['uses the takeaway rate', { customer_options: { addProcessingFee: true, customerFeeRate: 2, customerFeeRateForTakeaway: 1 } }, 20.2],
    ['always has the fee for a card at a table', { ...atTable, tableOrderPayMode: 2 }, 21],
    ['has it at a table that must pay first', { ...atTable, shop: layout({ apppayRequired: true }) }, 21],
    ['has none for a takeaway of a shop whose tables pay', { tableOrderPayMode: 2 }, 20],
    ['charges for a small delivery, but no fee', { pickup: 'delivery', items: 29.99, ...fee() }, 34.99],
    ['delivers free from 30', { pickup: 'delivery', items: 30 }, 30],
    ['counts no plates towards a free delivery', { pickup: 'delivery', item: [...plates, line({ menuprice: 9 })] }, 36],
    ['has no surcharge on the delivery fee', { pickup: 'delivery', surcharge: 10 }, 27],
    ['has a flat fee on a small takeaway', { flatSmallFee: true, items: 8, ...fee(2) }, 8.45],
    ['has the rate on a small dine-in order', { flatSmallFee: true, pickup: 'dinein', items: 8, ...fee(2) }, 8.16],
    ['has the flat fee without a rate', { flatSmallFee: true, pickup: 'dinein', items: 9, ...fee() }, 9.45],
    ['is small only after the surcharge', { flatSmallFee: true, items: 8.5, surcharge: 10, ...fee(2) }, 9.54],
  ])('%s', (_, given, total) => expect(saleTotals(sale(given)).total).toBe(total));
});

describe('a new order', () => {
  const kitchen = { ...atTable, KDS: true };

  it.each<[string, Case, Partial<Orderer>, object]>([
    [
      'names a table guest',
      atTable,
      {},
      { orderinfo: { name: 'Table Order', customerorder: null, systemcomment: '' }, detail: { tableno: 12 } },
    ],
    [
      'is followed by guests who see its progress',
      { ...atTable, shop: { POS_options: { displayProcess: 4 } } },
      {},
      { orderinfo: { customerorder: true } },
    ],
    ['is no customer order from staff', atTable, { isStaff: true }, { orderinfo: { customerorder: false } }],
    ['keeps no table name that is a number', atTable, { tableName: '12' }, { detail: { tableName: null } }],
    ['goes straight to a kitchen display', kitchen, {}, { detail: { state: 2 }, itemstate: { item_0: 1 } }],
    ['waits where confirming prints it', { ...kitchen, printer_autokitchen: true }, {}, { detail: { state: 1 } }],
    ['waits when it has no table', { KDS: true }, {}, { detail: { state: 1, tableno: null } }],
    ['waits for a driver', { pickup: 'delivery' }, {}, { orderinfo: { deliveryfee: 5 }, detail: { state: 9 } }],
    ['records a fee that was charged', { ...atTable, tableOrderPayMode: 1 }, {}, { orderinfo: { addProcessingFee: true } }],
    ['records none that was not', { pickup: 'delivery', ...fee() }, {}, { orderinfo: { addProcessingFee: null } }],
    ["asks for its table's short number", { ...atTable, shop: layout({ autoshortno: true }) }, {}, { orderinfo: { autoshortno: true } }],
  ])('%s', (_, given, orderer, expected) =>
    expect(buildOrder(sale(given), { orderno: '000123', isStaff: false, ...orderer })).toMatchObject(expected),
  );

  it('has a number of its own also when another is placed in the same second, with its leading zeros', () =>
    expect([456, 987].map(ms => orderNumber(new Date(1_700_000_012_000 + ms)))).toEqual(['000124', '000129']));
});
