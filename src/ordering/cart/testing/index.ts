// For the tests of a variant of the cart.
export { atCardArea, cardOrCounter, NOTHING, outcomeOf } from '../card/card.fixture';
export { atTable, cafeWith, ordersOf, placed, type Visit, visit } from '../cart/cart.fixture';
