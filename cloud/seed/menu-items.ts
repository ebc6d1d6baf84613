/*
 * Holds the restaurant's dishes as plain data, grouped by category, for the menu seeding to turn
 * into menu items and pictures. A dish states only what differs from the defaults there, and takes
 * its option sets from the shared ones, so a change to such a set reaches each dish that lists it.
 * The order within a category becomes the menu order. `satisfies` checks the entries yet keeps the
 * exact category names as a type, so adding a category here fails to compile until the menu's
 * category table has it too.
 */
import type { MenuItem } from '#records';
import * as option from './menu-options';
import * as drinks from './pictures/drinks';
import * as food from './pictures/food';
import * as sweets from './pictures/sweets';

/**
 * The price counts for pickup, delivery and dine-in alike unless `fields` says otherwise: Flat
 * White is 4.8, but `price_dinein` makes it 5.2 at the table. Fish of the Day has 0 and sets
 * `requirePrice` instead. The slug of the name serves as both the item's id and its picture's
 * path, so two dishes may not share a name, even in different categories. `picture` is handed over
 * as the shapes to draw, not as a file name. Whatever stands in `fields` replaces the default as a
 * whole; nested objects are not merged, so a `serviceType` has to spell out all three order types.
 */
export type Dish = [name: string, price: number, description: string, picture: string, fields?: Partial<MenuItem>];

/**
 * Used whole where a feature or discount covers each order type, and as a base where one type
 * drops out: `{ ...everyType, delivery: false }` leaves takeaway and dine-in. The override has to
 * follow the spread, or the spread would set it back to true.
 */
const everyType = { takeaway: true, dinein: true, delivery: true };
/**
 * Each common option is copied before `active` is added, because the same list is also written to
 * the shop itself without that flag. Four burgers spread this; Chips does not, and so keeps the
 * default empty `commonOptions`. A dish that spreads it and also gives its own `options` further
 * on loses the burger ones.
 */
const burger = { options: option.burgerOptions, commonOptions: option.commonOptions.map(common => ({ ...common, active: true })) };
/**
 * The milk is what sets this apart from Long Black, which lists the other three sets by itself.
 */
const whiteCoffee = { options: [option.size, option.milk, option.coffeeExtras, option.ownCup] };

/** By category. */
export const dishes = {
  Breakfast: [
    [
      'Eggs on Toast',
      14,
      'Two free-range eggs on our own rye',
      food.eggsOnToast,
      { vegetarian: true, options: [option.eggs, option.breakfastSides] },
    ],
    [
      'Smashed Avocado',
      19.5,
      'Feta, cherry tomatoes and lemon on rye',
      food.avocadoToast,
      { vegetarian: true, bestmenu: true, featuredOrderType: everyType, options: [option.breakfastSides] },
    ],
    [
      'Big Breakfast',
      26,
      'Eggs, bacon, sausage, tomato and mushrooms',
      food.bigBreakfast,
      { name_kitchen: 'BIG BREKKY', popular: true, options: [option.eggs] },
    ],
    ['Ricotta Pancakes', 18, 'With berries and maple syrup', sweets.pancakes, { vegetarian: true, recommend: true }],
    ['Berry Bowl', 16.5, 'Açaí, banana, blueberries and toasted coconut', food.berryBowl, { vegan: true, glutenfree: true }],
  ],
  Burgers: [
    [
      'Classic Cheeseburger',
      17.9,
      'Grass-fed beef, cheddar, pickles and house sauce',
      food.cheeseburger,
      { ...burger, name_kitchen: 'CHEESE B', price_delivery: 19.9, bestmenu: true, featuredOrderType: everyType },
    ],
    [
      'Double Smash',
      22.9,
      'Two patties, two slices of cheddar, grilled onion',
      food.doubleBurger,
      { ...burger, price_delivery: 24.9, thumbsup: true },
    ],
    [
      'Hot Chicken Burger',
      18.9,
      'Buttermilk chicken, slaw and chilli mayo',
      food.chickenBurger,
      { ...burger, spicylevel: 3, newmark: true },
    ],
    ['Beetroot Burger', 17.5, 'Beetroot and lentil patty with avocado', food.beetrootBurger, { ...burger, vegan: true }],
    [
      'Chips',
      8,
      'Twice cooked, with rosemary salt',
      food.chips,
      { vegan: true, options: [option.oneOf('Size', [option.choice('Regular'), option.choice('Large', 3)])] },
    ],
  ],
  Mains: [
    [
      'Scotch Fillet',
      39,
      '300 g, with chips and greens',
      food.steak,
      { glutenfree: true, serviceType: { ...everyType, delivery: false }, options: option.steakOptions },
    ],
    [
      'Half and Half Pizza',
      22,
      'Choose two halves; you pay for the dearer one',
      food.pizza,
      { popular: true, options: [option.pizzaHalves, option.onDays('Pizza night', ['Mon', 'Tue'], -5)] },
    ],
    [
      'Chicken Laksa',
      23.5,
      'Coconut broth, noodles, egg and coriander. Contains shellfish and peanuts.',
      food.laksa,
      { spicylevel: 2, mustReadDesc: true },
    ],
    [
      'Garden Salad',
      16,
      'Leaves, tomato, cucumber and feta',
      food.salad,
      { vegetarian: true, glutenfree: true, discountrate: 15, discount_ordertype: everyType, discountmsg: 'Summer special' },
    ],
    ['Fish of the Day', 0, 'Whole and grilled, priced by weight', food.fish, { requirePrice: true }],
    [
      'Grazing Board',
      32,
      'Cheeses, salami, olives and rye; larger for five or more',
      food.grazingBoard,
      {
        serviceType: { takeaway: false, dinein: true, delivery: false },
        optionsByPax: [{ paxArr: [5, 6, 7, 8], title: 'Board', name: 'For five or more', price: 18 }],
      },
    ],
  ],
  Sweets: [
    [
      'Chocolate Cake',
      9.5,
      'Three layers, with a raspberry on top',
      sweets.chocolateCake,
      { recommend: true, options: [option.withCoffee] },
    ],
    ['Lemon Cheesecake', 9.5, 'Baked, on a ginger biscuit base', sweets.cheesecake, { options: [option.withCoffee] }],
    ['Strawberry Doughnut', 5.5, 'Made every morning', sweets.doughnut, { menustatus: false, soldout: 'Sold Out' }],
    [
      'Gelato',
      8,
      'Up to three flavours',
      sweets.gelato,
      { glutenfree: true, serviceType: { ...everyType, delivery: false }, options: [option.scoops] },
    ],
  ],
  Drinks: [
    [
      'Flat White',
      4.8,
      'Our house blend, roasted around the corner',
      drinks.flatWhite,
      { ...whiteCoffee, name_kitchen: 'FW', price_dinein: 5.2, popular: true },
    ],
    [
      'Long Black',
      4.5,
      'A double shot over hot water',
      drinks.longBlack,
      { name_kitchen: 'LB', options: [option.size, option.coffeeExtras, option.ownCup] },
    ],
    ['Matcha Latte', 6, 'Stone-ground green tea', drinks.matcha, { newmark: true, options: [option.size, option.milk] }],
    ['Iced Latte', 6.5, 'A double shot, milk and ice', drinks.icedLatte, { options: [option.milk, option.coffeeExtras] }],
    ['Orange Juice', 7.5, 'Squeezed to order', drinks.orangeJuice, { vegan: true, gstfree: true }],
    [
      'Lemonade',
      6,
      'Made here, with mint',
      drinks.lemonade,
      { discountrate: 1, discounttype: '$', discount_ordertype: { takeaway: true, dinein: false, delivery: false } },
    ],
  ],
  Bar: [
    [
      'Pale Ale',
      10,
      'Local, on tap',
      drinks.beer,
      { options: [option.oneOf('Glass', [option.choice('Schooner'), option.choice('Pint', 3.5)], { inclusiveprice: true })] },
    ],
    ['Shiraz', 12, 'Barossa Valley, by the glass', drinks.redWine],
    ['Riesling', 11, 'Clare Valley, by the glass', drinks.whiteWine],
    ['Blood Orange Spritz', 16, 'Bitters, sparkling wine and soda', drinks.spritz, { thumbsup: true }],
  ],
} satisfies Record<string, Dish[]>;
