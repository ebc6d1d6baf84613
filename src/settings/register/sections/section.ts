import { Directive, Input } from '@angular/core';
import type { Settings } from '../settings';

/** A card of the hub, or some of its rows. It shows the settings and calls the operations of its parts, and has no box of its own in the grid. */
@Directive({ host: { style: 'display: contents' } })
export abstract class HubSection {
  @Input({ required: true }) settings!: Settings;
}
