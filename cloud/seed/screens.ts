/*
 * Seeds what the restaurant's screens and the control side need to show something. The promotions
 * borrow dishes from the menu in the database, so the menu and its pictures have to be stored
 * before this runs.
 */
import { type MenuItem, menuPath, slugOf } from '#records';
import type { PromotionEntry } from '#records/screens';
import { TAKEN_STORE } from '../runner/marketplace-accounts';
import { restaurant, type Seeding } from './seeding';

const TIMED = [
  ['Breakfast', 'AM 7:00', 'AM 11:00'],
  ['Lunch Special', 'AM 11:30', 'PM 2:30'],
  ['Afternoon Treats', 'PM 2:30', 'PM 5:00'],
  ['Dinner', 'PM 5:00', 'PM 9:00'],
];

/**
 * The value drops the first three characters: 'PM 2:30' keeps its text and gets the value '2:30'.
 */
const choice = (text: string) => ({ text, value: text.slice(3) });

/** The restaurant's promotions, a TV that waits to be paired (pin 246810), a dozen enquiries and a marketplace store that is taken. */
export function seedScreens({ documents }: Seeding) {
  const pictured = documents.list<MenuItem>({ collection: menuPath(restaurant.key) }).filter(({ data }) => data.img?.url);
  // Two dishes for each promotion: the default one takes items 0 and 1, the last timed one 8 and
  // 9. With fewer than ten pictured dishes the later promotions come out short or empty.
  const menusOf = (at: number) => pictured.slice(2 * at, 2 * at + 2).map(({ id, data }) => ({ id, data }));
  const promotionScreenArr: PromotionEntry[] = [
    { title: `Welcome to the ${restaurant.name}`, type: 'usual', default: true, menus: menusOf(0) },
    ...TIMED.map(([title, start, end], at) => ({
      title,
      type: slugOf(title),
      time: { start: choice(start), '-': { text: '~', value: '~' }, end: choice(end) },
      timestr: `${start}~${end}`,
      menus: menusOf(at + 1),
    })),
  ];

  documents.batch(batch => {
    batch.update(`list/${restaurant.key}`, { promotionScreenArr });
    batch.update('list/dumpling', { uber: { storeId: TAKEN_STORE.id, storeName: TAKEN_STORE.name, loginDate: new Date() } });
    batch.set('androidtv/example', { uuid: 'example-tv', pincode: '246810' });
    // Number 1 is a day old and number 12 twelve days, so a higher number means an older enquiry.
    for (let number = 1; number <= 12; number++) {
      batch.set(`enquiry/example${number}`, {
        uid: null,
        title: `A question about order ${204_500 + number}`,
        content: 'Hello,\ncould you send me the receipt again?',
        contact: `guest${number}@example.com`,
        createdDate: new Date(Date.now() - number * 86_400_000),
      });
    }
  });
}
