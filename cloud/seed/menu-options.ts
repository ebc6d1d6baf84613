/*
 * Builds the choices a customer can make on a dish. Small helpers turn names and costs into option
 * sets: pick one with a default, pick up to a number, or a set tied to weekdays. The constants
 * below them are made once at load and shared by the dishes, so they should be treated as
 * read-only. Sets refer to each other by a key derived from the name, which makes a name more than
 * a label.
 */
import { type CommonOption, type DayName, dayNames, type OptionChoice, type OptionSet, slugOf } from '#records';

const costs = (cost: number) => ({ addtionalcost: cost, addtionalcost_deliver: cost, addtionalcost_dinein: cost });

/**
 * Cuts the slug to six characters, so two sets on one dish need names that already differ within
 * those.
 */
const keyOf = (name: string) => slugOf(name).slice(0, 6);

/**
 * `fields` comes last and can change a single cost: Bacon is 4.5, but 5 for delivery.
 */
export function choice(name: string, cost = 0, fields: Partial<OptionChoice> = {}): OptionChoice {
  return { name, ...costs(cost), default: false, ...fields };
}

/**
 * The first choice becomes the default, so order matters: steak starts at 'Medium rare'. The list
 * must not be empty, or the set would hold one item without a name.
 */
export function oneOf(name: string, [first, ...others]: OptionChoice[], fields: Partial<OptionSet> = {}): OptionSet {
  return { randomkey: keyOf(name), name, items: [{ ...first, default: true }, ...others], ...fields };
}

export function upTo(multiselect: number, name: string, items: OptionChoice[], fields: Partial<OptionSet> = {}): OptionSet {
  return { randomkey: keyOf(name), name, multiselect, items, ...fields };
}

/**
 * The cost sits on the set itself, while its only choice, 'None', costs nothing. Pizza night
 * carries -5, with Mon and Tue checked and the other days listed unchecked.
 */
export function onDays(name: string, checked: DayName[], cost: number): OptionSet {
  const days = dayNames.map(day => ({ name: day, checked: checked.includes(day) }));
  return { ...oneOf(name, [choice('None')]), type: 'daily', days, ...costs(cost) };
}

export const commonOptions: CommonOption[] = [
  { randomkey: 'onion', name: 'Onion', printtext: '' },
  { randomkey: 'pickle', name: 'Pickles', printtext: '' },
  { randomkey: 'sauce', name: 'Sauce', printtext: 'Sauce on the side' },
];

export const size = oneOf('Size', [choice('Regular'), choice('Large', 1)], { inclusiveprice: true });

export const milk = oneOf('Milk', [
  choice('Full cream'),
  choice('Skim'),
  choice('Oat', 0.8, { attrLabel: ['vegan', 'popular'] }),
  choice('Almond', 0.8, { attrLabel: ['vegan'], soldout: true }),
]);

export const coffeeExtras = upTo(
  3,
  'Extras',
  [choice('Extra shot', 0.7, { duplicatable: 3 }), choice('Vanilla', 0.6), choice('Caramel', 0.6)],
  {
    toggleDuplicatable: true,
  },
);

export const ownCup = oneOf('Cup', [choice('None'), choice('My own cup', -0.5)]);

export const eggs = oneOf('Eggs', [choice('Fried'), choice('Poached'), choice('Scrambled', 1)]);

export const breakfastSides = upTo(4, 'Sides', [
  choice('Bacon', 4.5, { addtionalcost_deliver: 5 }),
  choice('Halloumi', 4, { attrLabel: ['vegetarian'] }),
  choice('Mushrooms', 3.5, { attrLabel: ['vegan', 'glutenfree'] }),
  choice('Hash brown', 3),
]);

/**
 * The link runs both ways: `parentkey` is computed from the meal set's name, and that set's paid
 * choice points back through `connectTrigger`. Renaming 'Make it a meal' in one place only breaks
 * it.
 */
const mealDrink = oneOf(
  'Drink',
  [choice('Lemonade', 0, { printCategory: 'Drinks' }), choice('Orange Juice', 1.5, { printCategory: 'Drinks' })],
  { parentkey: keyOf('Make it a meal'), printSeparate: true },
);

/** Choosing the meal opens the choice of its drink, which goes to the bar as a line of its own. */
export const burgerOptions = [
  upTo(3, 'Add', [choice('Cheese', 1.5), choice('Bacon', 3), choice('Jalapeños', 1, { attrLabel: [{ name: 'spicylevel', level: 2 }] })]),
  oneOf('Make it a meal', [choice('None'), choice('Chips and a drink', 7, { connectTrigger: mealDrink.randomkey })]),
  mealDrink,
];

export const steakOptions = [
  oneOf('Cooked', [choice('Medium rare'), choice('Rare'), choice('Medium'), choice('Well done')]),
  upTo(2, 'Sauces', [choice('Pepper'), choice('Mushroom'), choice('Garlic butter', 2)], { requireSelection: true }),
];

/**
 * With `atmaxprice` the dearer half counts alone: Pepperoni and Prawn and chilli add 6, not 9.
 */
export const pizzaHalves = upTo(2, 'Halves', [choice('Margherita'), choice('Pepperoni', 3), choice('Prawn and chilli', 6)], {
  atmaxprice: true,
  requireSelection: true,
});

/**
 * These prices are typed in here, apart from the coffees' own, so a new price for Flat White does
 * not reach this offer.
 */
export const withCoffee = oneOf(
  'With a coffee',
  [
    choice('None'),
    choice('Long Black', 3.5, { menukey: 'longblack', options: [size] }),
    choice('Flat White', 4, { menukey: 'flatwhite', options: [size, milk] }),
  ],
  { existingmenu: true },
);

export const scoops = upTo(3, 'Flavours', [choice('Strawberry'), choice('Pistachio', 1), choice('Chocolate'), choice('Vanilla')], {
  requireSelection: true,
});
