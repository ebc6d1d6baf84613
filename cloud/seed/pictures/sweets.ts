/*
 * Draws desserts as SVG strings from shared primitives. `onPlate` sets food on a plate and
 * `cakeSlice` builds on it, so the two cakes differ just in colours, filling and topping; the
 * doughnut and the gelato stand without a plate.
 */
import { disc, draw, oval, paint, placed, repeat, shape, slab, standing, strewn, stroke } from './shapes';

const { white, cream, shadow, yellow, gold, crust, brown, dark, red, pink, berry, lime, green } = paint;

/**
 * The food follows the plate because later shapes cover earlier ones.
 */
const onPlate = (...food: string[]) => placed(0, -8, 0, standing(58), shape('M-66 44h132q-6 12-26 12h-80q-20 0-26-12', white), ...food);
const mint = shape('M0 0q4-14 18-12q-2 14-18 12', green);

export const pancakes = onPlate(
  repeat(4, layer => placed(layer % 2 ? 2 : -2, 36 - layer * 15, 0, slab(0, 0, 98, 16, 8, gold), slab(0, 1, 98, 6, 3, '#F7D08A'))),
  shape('M-36-18h72q4 8-6 9v16a5 5 0 0 1-10 0v-12h-22v26a5 5 0 0 1-10 0v-28q-28 0-24-11', '#A4521C'),
  disc(-16, -24, 7, berry) + disc(15, -24, 7, berry) + placed(2, -34, 0, mint) + disc(0, -27, 10, red),
);

/**
 * The filling goes over the sponge but under the icing, and the topping is placed last to sit on
 * both.
 */
const cakeSlice = (sponge: string, filling: string, icing: string, topping: string) =>
  onPlate(
    slab(0, 19, 96, 50, 3, sponge),
    filling,
    shape('M-48-6L22-32q22 8 26 26z', icing) + stroke('M-46-5h92', icing, 6),
    placed(16, -24, 0, topping),
  );

export const chocolateCake = cakeSlice(
  brown,
  slab(0, 12, 96, 6, 0, '#D9A679') + slab(0, 29, 96, 6, 0, '#D9A679'),
  dark,
  oval(0, 3, 14, 7, cream) + placed(2, -8, 0, mint) + disc(0, -6, 9, red),
);
export const cheesecake = cakeSlice(
  cream,
  slab(0, 38, 96, 12, 2, crust),
  yellow,
  placed(0, -4, -20, disc(0, 0, 13, gold), disc(0, 0, 10.5, '#FFE999'), placed(8, 4, 20, mint)),
);

/**
 * Sprinkles of one colour are 51 degrees apart and the colours 17, so the 21 of them fall on 0,
 * 17, 34 and on to 340 without sharing an angle.
 */
export const doughnut = draw(
  `<g fill="none" stroke-width="42"><circle cx="3" cy="4" r="38" stroke="${shadow}"/><circle r="38" stroke="${gold}"/></g>`,
  repeat(12, index => placed(0, 0, index * 30, disc(0, -39, index % 2 ? 15 : 17, '#EE6A8E'))),
  ...[white, yellow, lime].map((colour, kind) =>
    repeat(7, index =>
      placed(0, 0, index * 51 + kind * 17, placed(0, -31 - ((index + kind) % 3) * 8, index * 70, slab(0, 0, 8, 3, 1.5, colour))),
    ),
  ),
);

/**
 * The pink bands are 15 apart at the top and 11.5 at the bottom, following the cup's taper.
 */
export const gelato = draw(
  standing(34),
  placed(26, -32, 25, slab(0, 0, 9, 50, 2, gold)),
  disc(0, -26, 22, pink) + disc(-19, -2, 22, lime) + disc(19, -2, 22, brown),
  placed(0, -32, 0, strewn(6, 12, disc(0, 0, 1.5, red))),
  shape('M-42 6h84l-12 50h-60z', white),
  repeat(5, band => stroke(`M${band * 15 - 30} 14L${band * 11.5 - 23} 51`, pink, 4)),
  slab(0, 6, 90, 7, 3, white),
);
