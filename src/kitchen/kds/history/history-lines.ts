import { type Order, shownOptions } from '#records';
import { lineStateOf, needsCooking } from '#records/confirm';
import { isSameCategory, type Station } from '../station/station';

/** An entry's lines with their states. For a station, only its own, and only of the categories in which something was finished. */
export function historyLines(entry: Order, station?: Station) {
  const lines = entry.detail.item.map((line, index) => ({
    ...line,
    hasOptions: shownOptions(line).length > 0,
    state: lineStateOf(entry, index),
  }));
  if (!station) return lines;
  const finished = lines.filter(({ state }) => !needsCooking(state));
  return lines.filter(line => station.takesLine(line) && finished.some(({ category }) => isSameCategory(category, line.category)));
}
