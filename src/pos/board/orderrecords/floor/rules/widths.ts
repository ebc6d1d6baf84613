const LEAST_PANEL = 375;
const LEAST_DOCKETS = 370;

/** Panel and dockets stand side by side on anything wider. */
export const SPLIT_VIEW_FROM = 740;

/** The table panel's width, so that both sides stay usable. */
export function limitedWidth(width: number, devWidth: number): number {
  if (width <= LEAST_PANEL + 5) return LEAST_PANEL;
  return width > devWidth - LEAST_DOCKETS ? devWidth - LEAST_PANEL : width;
}

interface Room {
  splitview: boolean;
  panelwidth: number;
  devWidth: number;
}

/** How many docket columns fit. A chosen number that does not fit gives one, not the next smaller. */
export function docketColumns(chosen: number | null, { splitview, panelwidth, devWidth }: Room): number {
  const needed = splitview ? [0, 1296, 1616, 1936] : [0, 656, 1296, 1616];
  if (chosen) return panelwidth >= needed[chosen - 1] ? chosen : 1;
  const besidePanel = panelwidth >= LEAST_DOCKETS ? devWidth - panelwidth : devWidth / 2;
  return needed.filter(width => width <= (splitview ? besidePanel : panelwidth)).length || 1;
}
