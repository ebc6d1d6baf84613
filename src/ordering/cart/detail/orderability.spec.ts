import { expect, it } from 'vitest';
import { dayNames, type LimitTime, type OrderType, type Shop, wallClock } from '#records';
import { menuItem, shop } from '#testing/records';
import { canOrderNow, orderingHours, whyNotNow } from './orderability';
import type { ShownItem } from './shown-item';
import { viewerOf } from './viewer';

const saturdayAtOne = wallClock('2026-12-26T01:00');
const hours = (text: string): Shop => ({ openhours: dayNames.map(day => ({ day, text })) });
const lunch = (fields: Partial<LimitTime> = {}): Shop => ({
  limittime: [{ label: 'Lunch', daytxt: 'every day', text: 'AM 11:00~PM 2:30', ...fields }],
});
const unpriced = { requirePrice: true, price_pickup: 0, price_dinein: 0 };

it.each<{ why: string; settings?: Shop; item?: Partial<ShownItem>; type?: OrderType; table?: string; refusal?: string }>([
  { why: "last night's hours still run", settings: hours('PM 5:00~AM 2:00') },
  { why: 'the shop is closed', settings: hours('AM 9:00~PM 5:00'), refusal: 'This restaurant opens later' },
  { why: 'the shop is closed but the guest has a table', settings: hours('AM 9:00~PM 5:00'), table: '7' },
  {
    why: 'the shop is closed and the code is for takeaway',
    settings: hours('Closed'),
    table: 'takeaway',
    refusal: 'This restaurant opens later',
  },
  { why: 'the shop pauses, even at a table', settings: { status: 1 }, table: '7', refusal: 'This restaurant is temporary closed' },
  {
    why: 'the shop waits for its approval, even at a table',
    settings: { status: 0 },
    table: '7',
    refusal: "The restaurant isn't ready for online order yet.",
  },
  { why: 'the shop takes no online orders', settings: { status: 5 }, refusal: "The restaurant isn't allowed to order online." },
  { why: "the category's window is closed", settings: lunch(), refusal: 'Lunch / AM 11:00~PM 2:30' },
  { why: 'the window is for other days', settings: lunch({ day: ['Mon'], daytxt: 'Mon' }) },
  { why: 'only a discount has ended', settings: lunch({ rate: 20 }) },
  { why: 'the item is off sale', item: { menustatus: false }, refusal: 'Sorry, This menu is not available now' },
  { why: 'takeaway has no price', item: unpriced, refusal: 'This item can not be ordered by takeaway or delivery' },
  { why: 'dine-in has no price', item: unpriced, type: 'dinein', refusal: 'Please call the staff to order this item' },
  {
    why: 'dine-in is only from a table',
    settings: { dineinOnlyInShop: true },
    type: 'dinein',
    refusal: 'Sorry, This menu is not available now',
  },
])('a customer may add, or is told why not, when $why', ({ settings, item, type = 'pickup', table, refusal }) => {
  const cafe = shop(settings);
  const clock = orderingHours(cafe, { name: 'Mains', slug: 'mains', limit: 'Lunch' }, saturdayAtOne);
  const situation = { ...clock, menu: menuItem(item), shop: cafe, type, table, quantity: 1 };
  expect(canOrderNow(situation) ? undefined : whyNotNow(situation)).toBe(refusal);
});

it("keeps staff's tools off the self-order tablet, and from whoever is barred from the till", () => {
  const tools = (clientTablet: boolean, disablePOSAccess = false) => {
    const gv = { user: { uid: 'staff', shopkey: 'cafe1', shopPermission: { disablePOSAccess } }, clientTablet };
    const viewer = viewerOf(gv, 'cafe1', { cart_option: { disableMenunote: true } }, 'table');
    return [viewer.editsMenu, viewer.marksSoldout, viewer.seesKitchenName, viewer.writesNote, viewer.tagsNote];
  };
  expect(tools(false)).not.toContain(false);
  expect(tools(true)).not.toContain(true);
  expect(tools(false, true)).not.toContain(true);
});
