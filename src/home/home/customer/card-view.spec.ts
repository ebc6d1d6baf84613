/*
 * Pins down what a card and its lines show for given orders, without a page or a database. The
 * cases build cards through `withLocalFields`, and deliveries also through `progressOf`, so the
 * derived fields are the ones that the feed would add. The results then come from `cardView`,
 * `lineView`, `docketView` and `shownCards`. Most tables compare with `toMatchObject`, so a case
 * names only the fields that it is about.
 */
import { expect, it } from 'vitest';
import type { DeliveryStatus, DriverAssignment, OrderLine } from '#records';
import { line, order, stamp } from '#testing/records';
import { dev, jobOf } from '../../delivery.fixture';
import { progressOf, shownCards, withLocalFields } from './card-fields';
import { cardView, docketView, lineView } from './card-view';

type Fields = NonNullable<Parameters<typeof order>[0]>;

/**
 * Half past midnight puts 23:59 of the evening before only 31 minutes back and yet on another day,
 * which tells `isToday` apart from a mere count of hours.
 */
const now = new Date('2026-05-15T00:30');
const plate = { key: 'red', name: 'Red', price: 3, color: '#c00' };
const cancelledLine = line({ canceled: 'outstock' });

/**
 * The given fields are spread after the default date, so a case can bring its own `orderdate`;
 * otherwise the order is placed exactly at `now`.
 */
const cardOf = (fields: Fields) => withLocalFields({ id: 'a', data: order({ orderdate: stamp(now), ...fields }) }, now);

/**
 * Builds the order and its job apart and joins them as the feed does, with `state` folded from the
 * status. The given fields come last, so a case can replace even `paid` or add a `shopkey`.
 */
function delivered(status: DeliveryStatus, delivery?: DriverAssignment, fields: Fields = {}) {
  const job = jobOf('a', { status, delivery, estimatetime: stamp(now) });
  return { ...cardOf({ pickup: 'delivery', paid: 'app-paid', ...fields }), deliveryinfo: { ...job, state: progressOf(status) } };
}

// The order of precedence shows where two labels compete: a dine-in number wins over a table's
// name, and a name wins over a table's number.
it.each<[Fields, string]>([
  [{}, 'Takeaway'],
  [{ detail: { tableName: 'Window' } }, 'Window'],
  [{ tableno: 5 }, 'Table. 5'],
  [{ pickup: 'dinein', detail: { tablenowas: 5 } }, 'Table. 5'],
  [{ tableno: 5, detail: { tableName: 'Deck' } }, 'Deck'],
  [{ pickup: 'dinein', detail: { dineinno: 31, tableName: 'Deck' } }, 'Dine-in 31'],
])('heads the order %j with "%s"', (fields, label) => expect(cardView(cardOf(fields)).label).toBe(label));

// Eight statuses fold into four quarters: 9, 1, 2 and 3 all stay at the first, 4 gives the second,
// 5 and 6 the third, and 0 closes the ring.
it('fills the ring as the delivery goes on', () => {
  const statuses = [9, 1, 2, 3, 4, 5, 6, 0] as const;
  expect(statuses.map(status => cardView(delivered(status, dev)).ring?.quarters)).toEqual([1, 1, 1, 1, 2, 3, 3, 4]);
});

// The dates of 1 May lie on both sides of the limit for reviews: 00:31 is one minute short of
// fourteen days and still reviewable, while 00:30 is exactly fourteen and no longer is. The
// charged amount of 4.87 differs from the 4.5 of the lines, so a total tells which of them was
// taken. Keys with the value undefined matter too: `toMatchObject` then demands that the field is
// empty.
it.each<[string, ReturnType<typeof cardOf>, object]>([
  ['a new order', cardOf({}), { ring: { quarters: 1, blinks: true }, total: 4.5, removable: false, paid: false }],
  ["last night's order", cardOf({ state: 2, orderdate: stamp('2026-05-14T23:59') }), { ring: { quarters: 2, blinks: false } }],
  ['an unpaid finished order', cardOf({ state: 0 }), { ring: { quarters: 4, blinks: false }, removable: true, review: undefined }],
  ['a paid one', cardOf({ state: 0, paid: 'paid', orderdate: stamp('2026-05-01T00:31') }), { paid: true, review: { rated: false } }],
  ['one paid two weeks ago', cardOf({ state: 0, paid: 'paid', orderdate: stamp('2026-05-01T00:30') }), { review: undefined }],
  ['a free sauce', cardOf({ state: 0, paid: 'app-paid', orderinfo: { ordertotal: 0 } }), { review: undefined }],
  ["a buffet's dishes", cardOf({ state: 0, paid: 'paid', orderinfo: { ordertotal: 0, groupbill: 2 } }), { review: { rated: false } }],
  ['an order of plates', cardOf({ item: [line({ menuprice: 0, quantity: 2, selectedPlate: plate })] }), { total: 6 }],
  ['an order that another dish was added to', cardOf({ item: [line(), line()], orderinfo: { ordertotal: 4.5 } }), { total: 9 }],
  [
    'a card that has its money back',
    cardOf({ paid: 'app-paid', orderinfo: { charged: { amount: 4.5, refunded: 4.5 } } }),
    { paid: false, refunded: 4.5 },
  ],
  [
    'one that has a part back',
    cardOf({ paid: 'app-paid', orderinfo: { charged: { amount: 4.87, refunded: 1 } } }),
    { paid: true, refunded: 1, total: 4.87 },
  ],
  [
    'one paid in cash after that',
    cardOf({ paid: 'paid', orderinfo: { charged: { amount: 4.87, refunded: 4.87 } } }),
    { paid: true, refunded: 0, total: 4.5 },
  ],
  ['one paid in cash that has it back', cardOf({ paid: 'paid', orderinfo: { refunded: true, refundcount: 1 } }), { paid: false }],
  ['a failed payment', cardOf({ state: 0, paid: 'pay-failed' }), { paid: false, review: undefined }],
  [
    'an old order whose review is gone',
    { ...cardOf({ state: 0, orderdate: stamp('2025-01-01'), orderinfo: { shopreviewkey: 'r' } }), feedback: 'removed' },
    { review: { rated: true, stars: undefined } },
  ],
  ['a partly cancelled order', cardOf({ item: [cancelledLine, line()], orderinfo: { ordertotal: 9 } }), { total: 4.5, cancelled: false }],
  [
    'a cancelled order',
    cardOf({ item: [cancelledLine], orderinfo: { calcedtotal: 0 } }),
    { cancelled: true, ring: undefined, total: undefined, removable: true },
  ],
  ['an order that was voided', cardOf({ state: -1 }), { cancelled: true, ring: undefined, total: undefined, removable: true }],
  [
    'a delivery that was voided',
    delivered(-1, undefined, { state: 0, shopkey: 'cc_cafe' }),
    { cancelled: true, delivery: undefined, removable: true },
  ],
  [
    'a delivery that the shop has handed over without a driver',
    delivered(-1, undefined, { state: 0 }),
    { cancelled: false, reached: { label: 'Ready to pick-up' }, ring: { quarters: 4 }, total: 4.5, delivery: undefined, removable: true },
  ],
  [
    'a delivery without a job',
    cardOf({ pickup: 'delivery', state: 0, orderinfo: { deliveryfee: 5 } }),
    { ring: { quarters: 1 }, total: 9.5, removable: false, delivery: { subtotal: 4.5, driver: undefined } },
  ],
  [
    "an order at a takeaway counter's table",
    cardOf({ pickup: 'dinein', state: 3, detail: { tableType: 'takeaway' } }),
    { reached: { label: 'Ready to pick-up' } },
  ],
  ['a delivery without a driver', delivered(9), { delivery: { address: '7 Arthur St', arrival: undefined } }],
  ['a delivery on its way', delivered(5, dev), { removable: false, delivery: { arrival: now } }],
  ['a delivered order', delivered(0, dev), { removable: true, review: { rated: false }, delivery: { address: undefined } }],
  [
    'a cancelled delivery',
    delivered(-1, undefined, { item: [cancelledLine], orderinfo: { calcedtotal: 0 } }),
    { cancelled: true, ring: undefined, delivery: undefined, removable: true },
  ],
])('shows %s', (_what, card, shown) => expect(cardView(card)).toMatchObject(shown));

// Amounts are for the whole line: two of 4.5 make 9, and an option of -1.5 becomes -3. The
// unpriced option counts as 0, and the one named Default is not listed. A plate's price of 3 takes
// the place of a menu price of 0, so two make 6. Cancelled lines lose their options and memo.
it.each<[Partial<OrderLine>, object]>([
  [
    {
      quantity: 2,
      extra: [
        { name: 'Default', price: 0 },
        { title: 'Cup', name: 'Own', price: -1.5 },
        { name: 'a / b', nameArr: ['a', 'b'] },
      ],
    },
    {
      text: 'Latte x2',
      amount: 9,
      options: [
        { title: 'Cup', names: 'Own', price: -3 },
        { names: 'a, b', price: 0 },
      ],
    },
  ],
  [
    { canceled: 'callyou', comment: 'Hot', extra: [{ name: 'Oat' }] },
    { reason: 'Shop: I will call you', memo: undefined, options: [] },
  ],
  [{ canceled: 'inperson', cancelreason: 'Spilt' }, { reason: 'Shop: Spilt' }],
  [{ menuprice: 0, quantity: 2, selectedPlate: { key: 'r', name: 'Red', color: 'red', price: 3 } }, { amount: 6 }],
  [{ canceled: true }, { canceled: true, reason: undefined }],
])('lists the line %j', (fields, shown) => expect(lineView(line(fields))).toMatchObject(shown));

it('shows nothing of an order in which a shop or a driver has stored nonsense', () => {
  // The cast to `never` lets a plain string stand where the types ask for a list or a timestamp.
  const nonsense = 'none' as never;
  // The delivery needs a driver and must be under way, because only then does `cardView` call
  // `toDate` on the estimated time.
  const late = delivered(5, dev);
  const cards = [
    cardOf({ item: [{ ...line(), extra: nonsense }] }),
    { ...late, deliveryinfo: { ...late.deliveryinfo, estimatetime: nonsense } },
  ];
  // One card breaks in its lines and the other in its delivery. Both have to end as undefined
  // rather than throw out of the `map`.
  expect(cards.map(docketView)).toEqual([undefined, undefined]);
});

// The second card has the same number as the first and differs in its state, so the result also
// shows that the earlier one in the list is kept.
it('gives orders with the same number one card, and hidden ones none', () => {
  const cards = [cardOf({ orderno: '1' }), cardOf({ orderno: '1', state: 2 }), { ...cardOf({ orderno: '2' }), hidemain: true }];
  expect(shownCards(cards)).toEqual([cards[0]]);
});
