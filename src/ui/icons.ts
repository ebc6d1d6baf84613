import { addIcons } from 'ionicons';

/** Makes icons known to `<ion-icon>`: `useIcons({ bagHandle, customChilli })` gives "bag-handle" and "custom-chilli". */
export function useIcons(icons: Record<string, string>) {
  addIcons(icons);
}

const svg = (path: string) => `data:image/svg+xml;utf8,<svg xmlns='http://www.w3.org/2000/svg' viewBox='0 0 512 512'>${path}</svg>`;
/** An icon drawn with one stroke, on a square of 512. */
export const lineIcon = (d: string) =>
  svg(`<path fill='none' stroke='currentColor' stroke-width='34' stroke-linecap='round' stroke-linejoin='round' d='${d}'/>`);

export const customChilli = /* @__PURE__ */ svg(
  `<path d='M300 150c48-30 122-4 130 62 16 134-142 258-372 246-12-1-13-16-2-19C190 402 236 340 244 240c3-42 20-70 56-90z'/><path d='M352 140c-2-44 16-76 58-94' fill='none' stroke='currentColor' stroke-width='36' stroke-linecap='round'/>`,
);
export const customGiftcard = /* @__PURE__ */ lineIcon(
  'M88 112h336a40 40 0 0 1 40 40v208a40 40 0 0 1-40 40H88a40 40 0 0 1-40-40V152a40 40 0 0 1 40-40zM176 112v288M48 232h416M176 232c-70 0-76-66-36-70 26-2 36 40 36 70 0-30 10-72 36-70 40 4 34 70-36 70z',
);
export const customQueue = /* @__PURE__ */ lineIcon(
  'M64 176a40 40 0 1 0 80 0a40 40 0 1 0-80 0M216 176a40 40 0 1 0 80 0a40 40 0 1 0-80 0M368 176a40 40 0 1 0 80 0a40 40 0 1 0-80 0M56 384c0-72 16-112 48-112s48 40 48 112M208 384c0-72 16-112 48-112s48 40 48 112M360 384c0-72 16-112 48-112s48 40 48 112',
);
export const customAdult = /* @__PURE__ */ lineIcon(
  'M204 96a52 52 0 1 0 104 0a52 52 0 1 0-104 0M160 344v-72c0-44 36-72 96-72s96 28 96 72v72M224 300v164M288 300v164',
);
export const customChild = /* @__PURE__ */ lineIcon(
  'M208 200a48 48 0 1 0 96 0a48 48 0 1 0-96 0M180 384v-36c0-34 30-52 76-52s76 18 76 52v36M224 352v112M288 352v112',
);
export const customInfant = /* @__PURE__ */ lineIcon(
  'M96 272a160 160 0 1 0 320 0a160 160 0 1 0-320 0M256 112c-8-44 44-60 52-28M200 256v8M312 256v8M208 328c26 30 70 30 96 0',
);
export const customEdit = /* @__PURE__ */ lineIcon('M344 88l80 80L176 416l-104 24 24-104zM288 144l80 80M304 440h136');
/** The root's own, because whoever imports one icon of Ionic carries all that the app uses. */
export const customRefresh = /* @__PURE__ */ lineIcon('M416 288a160 160 0 1 1-160-160h80M272 56l72 72-72 72');

/** Among the icons that every screen has. */
export const orderTypeIcons = { pickup: 'bag-handle', delivery: 'bicycle', dinein: 'restaurant' };
