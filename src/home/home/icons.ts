import { lineIcon } from '#ui';

// The first page draws its own few, because whoever imports one icon of Ionic carries all that the app uses.

export const shopFront = lineIcon(
  'M96 80h320l48 112a52 52 0 0 1-104 0a52 52 0 0 1-104 0a52 52 0 0 1-104 0a52 52 0 0 1-104 0zM88 248v192h336V248M208 440V328h96v112',
);
export const car = lineIcon(
  'M64 240l48-112q8-16 28-16h232q20 0 28 16l48 112v128H64zM64 240h384M104 368v48M408 368v48M128 304h24M360 304h24',
);
export const person = lineIcon('M168 152a88 88 0 1 0 176 0a88 88 0 1 0-176 0M88 448c8-88 72-136 168-136s160 48 168 136z');
export const arrow = lineIcon('M96 256h320M280 120l136 136-136 136');
export const docket = lineIcon('M112 56h288v400l-48-36-48 36-48-36-48 36-48-36-48 36zM184 160h144M184 240h144M184 320h72');
