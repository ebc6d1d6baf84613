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

Chart.register(BarController, BarElement, CategoryScale, LinearScale, LineController, LineElement, PointElement, Tooltip);

type Series = ChartDataset<'bar' | 'line', (number | null)[]>;

/** In the colours and the type of the theme. */
export function drawChart(canvas: HTMLCanvasElement, { labels, items, plates, previous, thickness }: Bars) {
  const style = getComputedStyle(canvas);
  const [text, quiet, accent, line] = ['text', 'text-2', 'accent', 'line'].map(name => style.getPropertyValue(`--sv-${name}`).trim());
  const font = { family: style.fontFamily, size: 11 };
  const bars = { barThickness: thickness, borderRadius: 3, order: 1 };

  const datasets: Series[] = [{ ...bars, label: 'Item ', data: items, backgroundColor: text }];
  if (plates.length) datasets.push({ ...bars, label: 'Plate ', data: plates, backgroundColor: accent });
  if (previous)
    datasets.push({ type: 'line', label: 'Previous', data: previous, borderColor: 'rgba(255, 0, 0, 0.5)', datalabels: { display: false } });

  return new Chart<'bar' | 'line', (number | null)[], string>(canvas, {
    type: 'bar',
    data: { labels, datasets },
    plugins: [valueLabels],
    options: {
      animation: false,
      maintainAspectRatio: false,
      layout: { padding: { top: 20, right: 12 } },
      scales: {
        x: { grid: { display: false }, ticks: { color: quiet, font, maxRotation: 0 } },
        y: { beginAtZero: true, grid: { color: line }, border: { display: false }, ticks: { color: quiet, font, maxTicksLimit: 5 } },
      },
      plugins: {
        datalabels: {
          anchor: 'end',
          align: 'end',
          offset: 0,
          color: text,
          font,
          // A value that would cover its neighbour's is left to the tooltip.
          display: ({ dataset, dataIndex }) => !!dataset.data[dataIndex] && 'auto',
        },
      },
    },
  });
}
