import {
  ChangeDetectionStrategy,
  Component,
  computed,
  effect,
  type ElementRef,
  inject,
  input,
  NgZone,
  type OnInit,
  signal,
  viewChild,
} from '@angular/core';
import { Cloud } from '#platform';
import { hasVendorMap, type MapScene, type StreetMap, vendorMapIn } from '#platform/maps';
import type { Coordinates } from '#records';
import { drawingOf, REACH } from './drawing';

export interface ShownRoute {
  path: Coordinates[];
  end: Coordinates;
  title: string;
}

/** The maps vendor's map. Without a key, or until its script has come, a drawing with the same markers and route. */
@Component({
  selector: 'app-driver-map',
  changeDetection: ChangeDetectionStrategy.OnPush,
  template: `
    <div #map id="map"></div>
    @if (!streets()) {
      @let grid = drawing().grid;
      <svg role="img" aria-label="Map" [attr.viewBox]="viewBox">
        <pattern
          id="blocks"
          patternUnits="userSpaceOnUse"
          [attr.x]="grid.x"
          [attr.y]="grid.y"
          [attr.width]="grid.block"
          [attr.height]="grid.block"
        >
          <rect x="2" y="2" rx="3" [attr.width]="grid.block - 4" [attr.height]="grid.block - 4" />
        </pattern>
        <rect x="-1000" y="-1000" width="2000" height="2000" fill="url(#blocks)" />
        <polyline [attr.points]="drawing().line" />
        @for (marker of drawing().markers; track marker.title) {
          <image width="32" height="32" [attr.href]="marker.icon" [attr.x]="marker.at[0] - 16" [attr.y]="marker.at[1] - 16">
            <svg:title>{{ marker.title }}</svg:title>
          </image>
        }
      </svg>
    }
  `,
  styles: `
    :host,
    #map,
    svg {
      position: absolute;
      inset: 0;
      width: 100%;
      height: 100%;
    }
    svg {
      background: var(--sv-surface);
    }
    pattern rect {
      fill: var(--sv-ground);
    }
    polyline {
      fill: none;
      stroke: var(--sv-accent);
      stroke-width: 6px;
      stroke-linejoin: round;
      vector-effect: non-scaling-stroke;
    }
  `,
})
export class DriverMapComponent implements OnInit {
  readonly latitude = input.required<number>();
  readonly longitude = input.required<number>();
  readonly route = input<ShownRoute>();

  private readonly element = viewChild.required<ElementRef<HTMLElement>>('map');
  private readonly cloud = inject(Cloud);
  private readonly zone = inject(NgZone);
  private readonly scene = computed((): MapScene => {
    const route = this.route();
    const position = { latitude: this.latitude(), longitude: this.longitude() };
    const destination = route ? [{ position: route.end, icon: '/assets/icon/destinationpos.png', title: route.title }] : [];
    return {
      centre: position,
      markers: [...destination, { position, icon: '/assets/icon/currentpos.png', title: 'You' }],
      route: route?.path ?? [],
    };
  });

  protected readonly streets = signal<StreetMap | undefined>(undefined);
  protected readonly drawing = computed(() => drawingOf(this.scene()));
  protected readonly viewBox = [-REACH, -REACH, 2 * REACH, 2 * REACH].join(' ');

  constructor() {
    effect(() => this.zone.runOutsideAngular(() => this.streets()?.show(this.scene())));
  }

  ngOnInit() {
    if (hasVendorMap(this.cloud.settings)) this.zone.runOutsideAngular(() => void this.displayGoogleMap());
  }

  private async displayGoogleMap() {
    try {
      this.streets.set(await vendorMapIn(this.element().nativeElement, this.cloud.settings));
    } catch (error) {
      console.warn('The map stays a drawing.', error);
    }
  }
}
