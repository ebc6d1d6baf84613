import type { SalesFigures } from '#records';
import type { ViewType } from './dates';

type Values = (number | null)[];

export interface Bars {
  labels: string[];
  items: Values;
  /** Empty when no plate was sold. */
  plates: Values;
  /** The month before, as a line. */
  previous?: Values;
  thickness: number;
}

export function barsOf({ barChartLabels: labels, barChartData }: SalesFigures, viewtype: ViewType, previous?: Values): Bars {
  const [items = [], plates = []] = barChartData.map(series => series?.data ?? []);
  if (viewtype === 'daily') return graph_datamakeclean(labels, items, plates);
  return { labels, items, plates: [], previous, thickness: viewtype === 'monthly' ? 8 : 15 };
}

/** A day's chart leaves out the hours without sales at both ends. */
function graph_datamakeclean(labels: string[], items: Values, plates: Values): Bars {
  const hasSales = (_: unknown, hour: number) => !!(items[hour] || plates[hour]);
  const trimmed = <Value>(values: Value[]) => values.slice(labels.findIndex(hasSales), labels.findLastIndex(hasSales) + 1);
  return { labels: trimmed(labels), items: trimmed(items), plates: plates.some(Boolean) ? trimmed(plates) : [], thickness: 15 };
}
