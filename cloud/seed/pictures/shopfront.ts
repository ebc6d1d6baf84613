/*
 * Builds one scene from small SVG pieces, most of them drawn around their own origin and then
 * moved into place. Later shapes paint over earlier ones, so the wall has to come before the sign,
 * windows, door and awning that lie on it.
 */
import { disc, draw, type Drawing, paint, placed, repeat, shape, slab, strewn, stroke } from './shapes';

const { white, cream, yellow, crust, brown, dark, red, green, teal } = paint;

const wattle = draw(stroke('M0 50V-6', brown, 4), disc(0, -14, 27, green), placed(0, -14, 0, strewn(20, 24, disc(0, 0, 3, yellow))));
/**
 * Stripes counted from 0 begin at x = -72 and the ninth ends at 72, which centres the awning and
 * makes both outer stripes red.
 */
const awning = repeat(9, stripe => shape(`M${stripe * 16 - 72}-26h16v16a8 8 0 0 1-16 0z`, stripe % 2 ? white : red));
const litWindow = draw(
  slab(0, 0, 36, 40, 3, '#FFE3A3'),
  stroke('M0-20v10', dark, 1),
  shape('M-6-5a6 6 0 0 1 12 0z', dark),
  slab(0, 21, 42, 5, 2, crust),
);

export const shopfront: Drawing = {
  ground: '#FBE3B0',
  shapes: draw(
    slab(0, 71, 320, 18, 0, '#D9B98A'),
    placed(-108, 14, 0, wattle),
    placed(108, 14, 0, wattle),
    slab(0, 3, 132, 120, 3, teal),
    slab(0, -57, 142, 7, 2, dark),
    slab(0, -40, 70, 17, 8, cream),
    placed(
      0,
      -40,
      0,
      stroke('M-22 0h44', green, 1.5),
      repeat(5, bloom => disc(bloom * 9 - 18, bloom % 2 ? 3 : -3, 3.2, yellow)),
    ),
    placed(-40, 24, 0, litWindow),
    placed(40, 24, 0, litWindow),
    slab(0, 33, 28, 60, 3, dark) + slab(0, 23, 18, 28, 2, '#FFE3A3') + disc(8, 44, 1.8, yellow),
    awning,
  ),
};
