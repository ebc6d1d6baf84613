import { dayNames, type MenuItem, type OptionChoice, type OptionSet, type Shop } from '#records';
import { deviceOn, menuItem, projectWith, shop, type TestDevice } from '#testing';
import { DetailPage } from './detail.page';

export const choice = (name: string, addtionalcost = 0, fields: Partial<OptionChoice> = {}): OptionChoice => ({
  name,
  addtionalcost,
  ...fields,
});

export const optionSet = (name: string, items: OptionChoice[], fields: Partial<OptionSet> = {}): OptionSet => ({
  randomkey: name,
  name,
  items,
  ...fields,
});

export const daily = (weekday: number, addtionalcost: number) =>
  optionSet('Special', [choice('None')], {
    type: 'daily',
    addtionalcost,
    days: dayNames.map((name, day) => ({ name, checked: day === weekday })),
  });

export const toppings = optionSet('Toppings', [choice('Cheese', 1.5), choice('Bacon', 2), choice('Egg', 1, { duplicatable: 3 })], {
  multiselect: 2,
});

/** A burger at 10.00. The meal shows the choice of its drink, which is split off; the juice shows the choice of its ice. */
export const burger = (fields: Partial<MenuItem> = {}) =>
  menuItem({
    name: 'Burger',
    category: 'Mains',
    price_pickup: 10,
    options: [
      toppings,
      optionSet('Meal', [choice('None'), choice('Chips and a drink', 5, { connectTrigger: 'Drink', addtionalcost_dinein: 6 })]),
      optionSet(
        'Drink',
        [
          choice('Cola', 0, { printCategory: 'Bar', soldout: true }),
          choice('Lemonade', 1, { printCategory: 'Bar' }),
          choice('Juice', 1.5, { printCategory: 'Bar', connectTrigger: 'Ice' }),
        ],
        { parentkey: 'Meal' },
      ),
      optionSet('Ice', [choice('Crushed', 0.2)], { parentkey: 'Drink' }),
    ],
    commonOptions: [{ randomkey: 'onion', name: 'Onion' }],
    ...fields,
  });

export const ITEM = 'list/cafe1/menu/item';

/** A device at "Test Cafe", which has this one item. The uid "staff" belongs to the shop. */
export async function cafeWith(menu: MenuItem, { uid, settings }: { uid?: string; settings?: Shop } = {}) {
  const shopdata = shop({ members: ['staff'], ...settings });
  const project = await projectWith({ 'list/cafe1': shopdata, [ITEM]: menu });
  const device: TestDevice = await deviceOn(project, { uid });
  device.gv.pickup = 'pickup';
  if (uid) device.gv.user = { uid, shopkey: 'cafe1' };

  const open = (inputs: Partial<DetailPage> = {}) => {
    const page = device.make(DetailPage, {
      menu: inputs.addedmenu ? undefined : menu,
      menukey: 'item',
      shopkey: 'cafe1',
      shopdata,
      ...inputs,
    });
    page.ngOnInit();
    return page;
  };
  return { project, device, gv: device.gv, person: device.person, shopdata, open };
}

export function find(page: DetailPage, name: string) {
  const set = page.choosing.sets.find(({ items }) => items.some(choice => choice.name === name));
  const found = set?.items.find(choice => choice.name === name);
  if (!set || !found) throw new Error(`The item has no choice "${name}".`);
  return [set, found] as const;
}

export function tap(page: DetailPage, ...names: string[]) {
  for (const name of names) {
    const [set, choice] = find(page, name);
    if (set.multiselect) page.choosing.clickcheckbox(set, choice);
    else page.choosing.clickradio(set, choice);
  }
  return page;
}
