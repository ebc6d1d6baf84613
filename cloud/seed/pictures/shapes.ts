// Flat drawings as SVG text. The origin is the middle of the picture, and all that matters lies within 70 of it.

export interface Drawing {
  ground: string;
  shapes: string;
}

export const paint = {
  white: '#FFFFFF',
  cream: '#FFF4DC',
  china: '#EFECE6',
  shadow: '#0000001A',
  glass: '#FFFFFF99',
  yellow: '#FFC533',
  gold: '#E9A23B',
  crust: '#B9722D',
  brown: '#6B3A22',
  dark: '#3A2218',
  orange: '#FF8A2B',
  red: '#DD3B2A',
  pink: '#F58FA8',
  wine: '#8C1D40',
  berry: '#46407F',
  lime: '#A9CF54',
  green: '#4E9A45',
  teal: '#1F6F6B',
};

export const draw = (...shapes: string[]) => shapes.join('');
export const disc = (x: number, y: number, radius: number, fill: string) => `<circle cx="${x}" cy="${y}" r="${radius}" fill="${fill}"/>`;
export const oval = (x: number, y: number, wide: number, high: number, fill: string) =>
  `<ellipse cx="${x}" cy="${y}" rx="${wide}" ry="${high}" fill="${fill}"/>`;
export const shape = (path: string, fill: string) => `<path d="${path}" fill="${fill}"/>`;
export const stroke = (path: string, colour: string, width: number) =>
  `<path d="${path}" fill="none" stroke="${colour}" stroke-width="${width}" stroke-linecap="round" stroke-linejoin="round"/>`;

/** A rounded rectangle around a point. */
export const slab = (x: number, y: number, width: number, height: number, corner: number, fill: string) =>
  `<rect x="${x - width / 2}" y="${y - height / 2}" width="${width}" height="${height}" rx="${corner}" fill="${fill}"/>`;

/** Shapes turned by some degrees and moved to a point. */
export const placed = (x: number, y: number, degrees: number, ...shapes: string[]) =>
  `<g transform="translate(${x} ${y}) rotate(${degrees})">${draw(...shapes)}</g>`;

export const repeat = (count: number, make: (index: number) => string) => draw(...Array.from({ length: count }, (_, index) => make(index)));

export const ring = (count: number, radius: number, piece: string, turn = 0) =>
  repeat(count, index => placed(0, 0, turn + (360 * index) / count, placed(0, -radius, 0, piece)));

/** Pieces strewn over a circle, evenly but without a visible order, as the seeds of a sunflower are. */
export const strewn = (count: number, radius: number, piece: string, turn = 0) =>
  repeat(count, index =>
    placed(0, 0, turn + index * 137.5, placed(0, Math.round(radius * Math.sqrt((index + 0.5) / count)), index * 50, piece)),
  );

/** The shadow of something that stands on the table. */
export const standing = (wide: number) => oval(0, 56, wide, 6, paint.shadow);

/** The finished file, `aspect` times as wide as high. */
export function framed({ ground, shapes }: Drawing, aspect: number): string {
  const size = `viewBox="${-80 * aspect} -80 ${160 * aspect} 160" width="${480 * aspect}" height="480"`;
  return `<svg xmlns="http://www.w3.org/2000/svg" ${size}>${slab(0, 0, 160 * aspect, 160, 0, ground)}${shapes}</svg>`;
}
