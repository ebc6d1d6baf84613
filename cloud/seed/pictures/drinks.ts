/*
 * Builds each drink as a string of SVG shapes when the module loads. Three helpers supply the
 * vessels: a cup seen from above, a straight glass and a stemmed one, each taking the drink as
 * further shapes. Later shapes cover earlier ones, so the order of arguments is the order of
 * layers.
 */
import { disc, draw, oval, paint, placed, ring, shape, slab, standing, strewn, stroke } from './shapes';

const { white, cream, china, shadow, glass, yellow, gold, crust, dark, orange, red, wine, green, teal } = paint;

/** Seen from above. */
const cup = (glaze: string, ...drink: string[]) =>
  draw(
    disc(3, 4, 63, shadow),
    disc(0, 0, 63, glaze),
    disc(3, 4, 46, shadow),
    placed(0, 0, 30, slab(52, 0, 30, 15, 7, china)),
    disc(0, 0, 45, white),
    ...drink,
  );

const heart = shape('M0 23C-38-2-16-32 0-13C16-32 38-2 0 23', cream);

export const flatWhite = cup(teal, disc(0, 0, 38, '#9A5626'), disc(0, 0, 33, '#C4854A'), heart);
export const longBlack = cup(red, disc(0, 0, 38, crust), disc(0, 0, 34, dark), stroke('M-24-8a25 25 0 0 1 16-16', '#FFFFFF55', 4));
export const matcha = cup('#F3B4A0', disc(0, 0, 38, '#6FA043'), disc(0, 0, 33, '#8DBB57'), heart);

/**
 * Each line crosses the full width, so three of them at 0, 120 and 240 degrees make six segments.
 */
const citrus = (rind: string, flesh: string) =>
  draw(disc(0, 0, 17, rind), disc(0, 0, 14, cream), disc(0, 0, 12.5, flesh), ring(3, 0, stroke('M0-13v26', cream, 1.5)));
const ice = placed(0, -8, 0, strewn(4, 20, slab(0, 0, 16, 16, 4, '#FFFFFF77')));

/**
 * The straw comes before the drink, so the liquid hides its lower end.
 */
const tumbler = (straw: string, ...drink: string[]) =>
  draw(standing(34), shape('M-34-44h68l-8 95q0 5-6 5h-40q-6 0-6-5z', glass), stroke('M-2 20L-14-56l-16-8', straw, 5), ...drink);
/**
 * Slightly narrower than the glass, which leaves a rim visible around it.
 */
const poured = (fill: string) => shape('M-29-32h58l-7 80h-44z', fill);

/**
 * The darker layer starts at the same upper edge as the pale one and covers its top with a wavy
 * border.
 */
export const icedLatte = tumbler(teal, poured('#F1DDBE'), shape('M-29-32h58l-3.5 40q-14 10-26 0t-25 0z', '#9A5626'), ice);
export const orangeJuice = tumbler(
  green,
  poured('#FFA526'),
  stroke('M-20-22l5 58', '#FFFFFF55', 4),
  placed(32, -42, 0, citrus(orange, '#FFA526')),
);
export const lemonade = tumbler(
  red,
  poured('#FBE77E'),
  ice,
  placed(0, 26, 0, strewn(3, 14, oval(0, 0, 7, 4, green))),
  placed(32, -42, 0, citrus(yellow, '#FFE066')),
);

/**
 * The foam is drawn last, over the upper edge of the beer, with one strip running down the side.
 */
export const beer = draw(
  standing(34),
  shape('M-33-42h66l-8 93q0 5-6 5h-38q-6 0-6-5z', glass),
  shape('M-29-36h58l-7 83h-44z', gold),
  placed(0, 10, 0, strewn(9, 20, disc(0, 0, 1.6, cream))),
  slab(0, -38, 68, 18, 9, white) +
    disc(-15, -47, 12, white) +
    disc(4, -50, 13, white) +
    disc(20, -45, 10, white) +
    slab(-18, -27, 10, 24, 5, white),
);

/**
 * The fill begins 30 below the rim and follows the curve of the bowl; the highlight lies on top of
 * it.
 */
const stemmed = (fill: string, ...more: string[]) =>
  draw(
    standing(28),
    stroke('M0 14v40M-20 54h40', white, 4.5),
    shape('M-25-60h50C42-16 30 16 0 16S-42-16-25-60', glass),
    shape('M-29-30h58C31-4 20 12 0 12S-31-4-29-30', fill),
    stroke('M-21-22q0 16 8 23', '#FFFFFF66', 3),
    ...more,
  );

export const redWine = stemmed(wine);
export const whiteWine = stemmed('#F1D66B');
export const spritz = stemmed(
  '#F4602A',
  placed(2, -14, 0, strewn(3, 14, slab(0, 0, 13, 13, 3, '#FFFFFF66'))),
  placed(28, -52, 0, citrus(orange, red)),
);
