/*
 * Draws the bars on a canvas and puts the same figures into words for screen readers. Each change
 * of `bars` runs the effect again, which removes the old chart and draws a new one with code
 * loaded on demand.
 */
import { ChangeDetectionStrategy, Component, computed, effect, type ElementRef, input, NgZone, viewChild } from '@angular/core';
import type { Bars } from '../rules/chart';
import { dollars } from '../rules/summary';

@Component({
  selector: 'app-bar-chart',
  changeDetection: ChangeDetectionStrategy.OnPush,
  template: `<div><canvas #canvas role="img" [attr.aria-label]="spoken()"></canvas></div>`,
  styles: `
    :host {
      display: block;
      overflow-x: auto;
    }
    div {
      position: relative;
      min-width: 480px;
      aspect-ratio: 1.75;
    }
    canvas {
      position: absolute;
    }
  `,
})
export class BarChartComponent {
  readonly bars = input.required<Bars>();
  private readonly canvas = viewChild.required<ElementRef<HTMLCanvasElement>>('canvas');

  protected readonly spoken = computed(() => {
    const { labels, items } = this.bars();
    // Labels with a null or zero amount are skipped, so if nothing was sold the joined text is
    // empty and "No sales" takes its place.
    return labels.flatMap((label, at) => (items[at] ? `${label}: ${dollars(items[at])}` : [])).join(', ') || 'No sales';
  });

  constructor(zone: NgZone) {
    effect(onCleanup => {
      const [bars, canvas] = [this.bars(), this.canvas().nativeElement];
      let chart: { destroy(): void } | undefined;
      let isWanted = true;
      // Runs before the next drawing and when the component goes. Chart.js refuses a canvas that
      // is still in use, so the old chart must be destroyed first. If the import is still pending
      // there is no chart yet, and isWanted keeps it from being drawn late.
      onCleanup(() => {
        isWanted = false;
        chart?.destroy();
      });
      // Outside the zone, or every move of the pointer over it would have the page checked.
      import('./draw-chart')
        .then(({ drawChart }) => isWanted && (chart = zone.runOutsideAngular(() => drawChart(canvas, bars))))
        .catch(error => console.warn('The chart was not drawn.', error));
    });
  }
}
