// Fetched after the figures are shown: the library is larger than the page.
import {
  BarController,
  BarElement,
  CategoryScale,
  Chart,
  type ChartDataset,
  LinearScale,
  LineController,
  LineElement,
  PointElement,
  Tooltip,
} from 'chart.js';
import valueLabels from 'chartjs-plugin-datalabels';
import type { Bars } from '../rules/chart';

// Chart.js knows only the parts registered here, and a chart that needs another one fails when
// drawn. The line and point parts are for the "Previous" series. The value labels are no global
// plugin but are passed to the chart itself.
Chart.register(BarController, BarElement, CategoryScale, LinearScale, LineController, LineElement, PointElement, Tooltip);

type Series = ChartDataset<'bar' | 'line', (number | null)[]>;

/** In the colours and the type of the theme. */
export function drawChart(canvas: HTMLCanvasElement, { labels, items, plates, previous, thickness }: Bars) {
  const style = getComputedStyle(canvas);
  // A canvas can't resolve CSS variables, so their present values are read once. A change of theme
  // shows only after another drawing. The trim removes the space that may follow the colon in the
  // style sheet.
  const [text, quiet, accent] = ['text', 'text-2', 'accent'].map(name => style.getPropertyValue(`--sv-${name}`).trim());
  const font = { family: style.fontFamily, size: 11 };
  // A month's values stand upright, or they would cover the neighbouring bars.
  const isCrowded = labels.length > 16;
  // Datasets with a lower order are drawn on top. The "Previous" line has the default of 0, so it
  // stays visible in front of the bars.
  const bars = { barThickness: thickness, borderRadius: 3, order: 1 };

  const datasets: Series[] = [{ ...bars, label: 'Item ', data: items, backgroundColor: text }];
  // An empty list of plates adds no series, so the item bars don't have to share their place with
  // nothing.
  if (plates.length) datasets.push({ ...bars, label: 'Plate ', data: plates, backgroundColor: accent });
  if (previous)
    datasets.push({ type: 'line', label: 'Previous', data: previous, borderColor: 'rgba(255, 0, 0, 0.5)', datalabels: { display: false } });

  // Up to 16 labels the values lie flat and need 20 px above the bars; from 17 on they are turned
  // upright and need 48. The chart is returned because the caller has to destroy it before the
  // canvas can be used again.
  return new Chart<'bar' | 'line', (number | null)[], string>(canvas, {
    type: 'bar',
    data: { labels, datasets },
    plugins: [valueLabels],
    options: {
      animation: false,
      maintainAspectRatio: false,
      layout: { padding: { top: isCrowded ? 48 : 20, right: 12 } },
      scales: {
        x: { grid: { display: false }, ticks: { color: quiet, font, maxRotation: 0 } },
        y: { beginAtZero: true, grid: { display: false }, border: { display: false }, ticks: { color: quiet, font, maxTicksLimit: 5 } },
      },
      plugins: {
        datalabels: {
          anchor: 'end',
          align: 'end',
          offset: 0,
          rotation: isCrowded ? -90 : 0,
          padding: { top: 0, bottom: 0, left: 4, right: 4 },
          // Whole amounts go without decimals, others get at least two: 1234 becomes "1,234" and
          // 12.5 becomes "12.50".
          formatter: (value: number) => value.toLocaleString('en-US', { minimumFractionDigits: value % 1 ? 2 : 0 }),
          color: text,
          font,
          // A value that would cover its neighbour's is left to the tooltip.
          display: ({ dataset, dataIndex }) => !!dataset.data[dataIndex] && 'auto',
        },
      },
    },
  });
}
