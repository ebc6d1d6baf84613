/*
 * Builds each dish as a string of SVG shapes when the module loads. Small pieces such as toast,
 * egg and leaf are drawn around the origin, then moved and turned into place on a plate, in a bowl
 * or in a burger. Later shapes cover earlier ones, so a dish is listed from the bottom up.
 */
import { disc, draw, oval, paint, placed, repeat, ring, shape, slab, standing, strewn, stroke } from './shapes';

const { white, cream, china, shadow, yellow, gold, crust, brown, dark, orange, red, pink, wine, berry, lime, green, teal } = paint;

/**
 * The shadow is shifted by 3 and 4, so it shows only along the lower right edge.
 */
const plate = (...food: string[]) => draw(disc(3, 4, 66, shadow), disc(0, 0, 66, white), disc(0, 0, 54, china), ...food);
const bowl = (glaze: string, filling: string, ...food: string[]) =>
  draw(disc(4, 5, 63, shadow), disc(0, 0, 63, glaze), disc(0, 0, 54, filling), ...food);

/**
 * A function, unlike the other pieces, because some dishes want it in lime.
 */
const leaf = (fill = green) => shape('M-9 0Q0-10 9 0Q0 10-9 0', fill);
/**
 * The inner slab is 8 smaller each way, which leaves a crust of 4 all round.
 */
const toast = draw(slab(0, 0, 50, 74, 16, crust), slab(0, 0, 42, 66, 12, '#F0C987'));
const egg = draw(shape('M-20-4Q-20-21 0-19T21 0Q19 20-2 20T-20-4', white), disc(0, 0, 9, yellow), disc(-3, -3, 2, cream));
const tomato = draw(disc(0, 0, 8, red), disc(0, 0, 5.5, '#F0705A'), ring(4, 3, disc(0, 0, 1, cream)));
const lemon = draw(shape('M-14 0a14 14 0 0 0 28 0', yellow), shape('M-11 0a11 11 0 0 0 22 0', '#FFE999'));
/**
 * The same wave twice, first broad and dark, then thin and pale as a streak along its middle.
 */
const bacon = draw(stroke('M0-24q6 8 0 16t0 16t0 16', '#B5402F', 11), stroke('M0-24q6 8 0 16t0 16t0 16', '#F3B4A0', 2.5));
const feta = slab(0, 0, 6, 6, 1.5, white);
const chip = draw(slab(0, 0, 8, 35, 2, gold), slab(0, 0, 6, 33, 1, yellow));

export const eggsOnToast = plate(
  placed(-17, -4, -14, toast),
  placed(18, 5, 12, toast),
  placed(-18, -9, 0, egg),
  placed(19, 10, 70, egg),
  placed(-14, 42, 20, leaf()),
  placed(22, -40, 50, leaf()),
);

/**
 * Bread, spread and its ridges share one group, so they turn by 40 degrees together. The ridges
 * start at heights from -25 to 31, 14 apart.
 */
export const avocadoToast = plate(
  placed(
    -4,
    -2,
    40,
    slab(0, 0, 62, 90, 22, crust),
    slab(0, 0, 53, 81, 18, lime),
    repeat(5, row => stroke(`M-19 ${row * 14 - 25}q19-11 38 0`, '#7DB343', 4)),
  ),
  placed(-4, -2, 0, strewn(7, 27, feta), placed(12, -17, 0, tomato), placed(-17, 14, 0, tomato)),
  placed(34, 29, -45, lemon),
);

/**
 * The three cuts are drawn inside the turned group, at -13, -2 and 9 along its length, so they
 * follow its slant.
 */
export const bigBreakfast = plate(
  placed(-33, 6, -8, bacon),
  placed(-18, 14, -8, bacon),
  placed(-13, -28, 0, egg),
  placed(24, -18, 90, egg),
  placed(
    22,
    17,
    -22,
    slab(0, 0, 50, 14, 7, '#94502B'),
    repeat(3, cut => stroke(`M${cut * 11 - 13}-3l4 6`, brown, 2)),
  ),
  placed(0, 41, 0, tomato),
  placed(23, 37, 0, ring(3, 7, draw(disc(0, 0, 6, brown), disc(0, 0, 2.5, '#D9B48F')))),
);

/**
 * The four slices sit 38 from the middle at turns of -120, -88, -56 and -24 degrees, making an arc
 * along one side. The `+` joins two discs into one piece, as `strewn` takes a single string.
 */
export const berryBowl = bowl(
  white,
  '#7B2D63',
  repeat(4, index => placed(0, 0, index * 32 - 120, disc(0, -38, 11.5, cream), disc(0, -38, 3, '#E6CF9A'))),
  placed(26, -16, 0, strewn(9, 20, disc(0, 0, 5.5, '#9A9BE0') + disc(0, 0, 1.5, berry))),
  placed(8, 27, 0, strewn(26, 22, slab(0, 0, 7, 4, 2, gold))),
  placed(-8, -3, 0, ring(3, 8, disc(0, 0, 7, '#F2566B')), placed(0, 0, 30, leaf(lime))),
);

/** Layers are drawn around the origin, and stacked from the bottom. */
function burger(...layers: [height: number, shapes: string][]) {
  // The height at which the next layer rests; it starts at the upper edge of the lower bun.
  // Smaller numbers are higher up.
  let top = 38;
  // Each layer lowers `top` by its height and is centred in the space gained: a first patty of 16
  // brings it to 22 and sits at 30, then cheese of 4 brings it to 18 and sits at 20. The layers
  // have to be taken in order, and the lid needs the final value.
  const stack = layers.map(([height, shapes]) => placed(0, (top -= height) + height / 2, 0, shapes));
  // Every other seed sits higher, and its distance from the middle also serves as its tilt in
  // degrees.
  const sesame = draw(...[-28, -14, 0, 14, 28].map((x, index) => placed(x, index % 2 ? -28 : -18, x, oval(0, 0, 3, 1.5, cream))));
  const lid = placed(0, top, 0, shape('M-50-5C-50-50 50-50 50-5q0 5-5 5h-90q-5 0-5-5', gold), sesame);
  // The lid rises about 38 above `top` and the lower bun ends at 56, so this moves the middle of
  // the whole burger to the origin. A cheeseburger ends with `top` at 4 and moves up by 11.
  const centred = Math.round(-(top + 18) / 2);
  return placed(0, centred, 0, standing(56), shape('M-48 38h96q0 18-16 18h-64q-16 0-16-18', gold), ...stack, lid);
}

/**
 * Drawn 17 high but counted as 16, so it overlaps its neighbour and leaves no gap.
 */
const patty = (fill: string): [number, string] => [16, slab(0, 0, 102, 17, 8, fill)];
/**
 * Counts for only 4, yet its corners hang up to 13 below its centre, over the layer drawn before
 * it.
 */
const cheese: [number, string] = [4, shape('M-50-2h100v4h-16l-14 11-18-11h-20l-10 8-12-8h-10z', yellow)];
const sliced = (fill: string): [number, string] => [7, slab(0, 0, 92, 8, 4, fill)];
/**
 * Seven waves of 14 span 98, from -49 to 49. Each `t` mirrors the curve before it, so they go down
 * and up in turn.
 */
const frill = (fill: string): [number, string] => [7, stroke(`M-49 0q7 7 14 0${'t14 0'.repeat(6)}`, fill, 7)];

/**
 * The first layer lies on the lower bun and the last one touches the lid.
 */
export const cheeseburger = burger(patty(brown), cheese, sliced(red), frill(green));
export const doubleBurger = burger(patty(brown), cheese, patty(brown), cheese, frill(crust));
export const chickenBurger = burger(
  frill(green),
  [20, repeat(7, lump => disc(lump * 14 - 42, 0, 12, '#CC6A1F'))],
  frill(red),
  frill(cream),
);
export const beetrootBurger = burger(frill(green), patty(wine), sliced(lime), sliced(red));

/**
 * The chips fan out from -15 to 15 degrees at three different heights. The holder comes after them
 * and hides their lower ends.
 */
export const chips = draw(
  standing(40),
  repeat(7, index => placed(index * 10 - 30, -18 - (index % 3) * 6, index * 5 - 15, slab(0, 0, 10, 56, 2, index % 2 ? gold : yellow))),
  shape('M-42-12q42 26 84 0l-10 68h-64z', teal),
  disc(0, 28, 13, cream),
  placed(0, 28, -40, leaf()),
);

/**
 * The chips alternate between 50 and 64 degrees, so the pile looks loose. The meat is drawn last
 * and overlaps the garnish and chips where they meet.
 */
export const steak = plate(
  placed(
    27,
    24,
    0,
    repeat(5, index => placed(index * 4 - 10, index * 4 - 6, 50 + (index % 2) * 14, chip)),
  ),
  placed(-22, 34, 0, strewn(6, 11, leaf())),
  placed(
    -8,
    -13,
    -20,
    shape('M-40-4Q-38-30-4-27T42-6Q44 20 14 21T-20 24Q-42 22-40-4', brown),
    repeat(5, mark => stroke(`M${mark * 13 - 23}-17l-7 28`, dark, 3.5)),
    slab(0, -2, 15, 12, 3, '#FFE999'),
  ),
);

/**
 * Each of the four turns places one topping above the middle and another opposite it, so eight
 * places are filled. The last ring draws eight cuts from the centre outwards.
 */
export const pizza = draw(
  disc(3, 4, 66, shadow),
  disc(0, 0, 66, gold),
  disc(0, 0, 57, red),
  disc(0, 0, 52, '#FFDB7A'),
  repeat(4, index => placed(0, 0, index * 45 + 22, disc(0, -38, 9, '#B5402F'), disc(0, 38, 8, white), placed(6, 30, 30, leaf()))),
  disc(14, -11, 7, '#B5402F') + disc(14, 11, 7, '#B5402F') + disc(-14, 0, 7, white),
  ring(8, 0, stroke('M0 0v64', '#B9722D88', 1.5)),
);

/**
 * The strands are arcs with radii from 8 to 32, growing by 6. The red dots start 60 degrees
 * further round than the leaves, so the two patterns do not line up.
 */
export const laksa = bowl(
  teal,
  '#F29A38',
  repeat(5, strand =>
    stroke(`M${-8 - strand * 7} 8a${8 + strand * 6} ${8 + strand * 6} 0 1 1 ${8 + strand * 6} ${8 + strand * 6}`, '#FFE3A3', 3.5),
  ),
  placed(22, 24, 30, oval(0, 0, 14, 18, white), disc(0, 3, 9, yellow)),
  repeat(3, piece => placed(piece * 11 - 32, 18 + piece * 7, 25, slab(0, 0, 10, 26, 4, cream))),
  placed(2, -6, 0, strewn(5, 9, leaf()), strewn(5, 30, disc(0, 0, 3.5, red), 60)),
  stroke('M-52-62L72-22M-58-52L72-12', dark, 3.5),
);

/**
 * The leaves, slices and feta each start at a different turn, which keeps pieces of one kind from
 * falling in line with another.
 */
export const salad = bowl(
  white,
  '#2F7238',
  strewn(30, 44, shape('M-14 0Q0-16 14 0Q0 16-14 0', green)),
  strewn(16, 44, leaf(lime), 70),
  ring(5, 35, tomato),
  ring(3, 18, disc(0, 0, 9, '#2F7238') + disc(0, 0, 7.5, '#DDF0B8'), 30),
  strewn(9, 44, feta, 20),
);

/**
 * Tail and fin come first, so the body covers their inner edges.
 */
export const fish = plate(
  placed(
    0,
    -2,
    -25,
    shape('M28 0l24-18q-6 18 0 36zM-14-16q16-18 30 4z', '#5F8496'),
    shape('M-52 0Q-14-42 36 0Q-14 42-52 0', '#8FB0BF'),
    stroke('M-28-13q8 13 0 26', '#5F8496', 2),
    repeat(3, mark => stroke(`M${mark * 12 - 9}-10l-4 20`, brown, 3)),
    disc(-37, -3, 3.5, white) + disc(-37, -3, 1.8, dark),
  ),
  placed(16, 31, -25, lemon),
  placed(-20, -35, 0, strewn(4, 8, leaf())),
);

/**
 * The outer group tilts the board by 12 degrees with everything on it, so the food is placed as if
 * the board were straight.
 */
export const grazingBoard = placed(
  0,
  0,
  -12,
  slab(3, 4, 128, 100, 16, shadow),
  slab(0, 0, 128, 100, 16, crust),
  placed(-34, -20, 0, shape('M-20 16L16-22q10 18 6 38z', yellow), disc(8, 4, 4, gold), disc(-4, 10, 2.5, gold), disc(13, -7, 2, gold)),
  repeat(3, slice =>
    placed(slice * 14 - 42, 26, 0, disc(0, 0, 14, wine), disc(0, 0, 12.5, '#C2493F'), strewn(6, 10, disc(0, 0, 1.3, pink))),
  ),
  placed(10, -24, 0, disc(0, 0, 16, white), strewn(6, 10, oval(0, 0, 5, 3.5, green))),
  repeat(3, slice => placed(slice * 11 + 22, 22, 10, slab(0, 0, 17, 38, 8, brown), slab(0, 0, 12, 33, 6, '#F0C987'))),
  placed(44, -24, 0, strewn(8, 12, disc(0, 0, 5, berry)), disc(-24, 22, 5, orange)),
);
