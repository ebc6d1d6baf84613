/** The document root's size in px at font levels 1 to 4. */
export const FONT_SIZES = [16, 18, 20, 22];

/** The width that one more column than 1, 2 and 3 needs. */
const ROOM_FOR_MORE = { whole: [800, 1280, 1600], split: [1280, 1600, 1920] };

/** The docket columns after one more tap; 0 is automatic. */
export function nextColumns(columns: number | undefined, width: number, split: boolean): number {
  if (!columns) return 1;
  return width >= ROOM_FOR_MORE[split ? 'split' : 'whole'][columns - 1] ? columns + 1 : 0;
}
