import { Directive } from '@angular/core';
import { HubPart } from '../hub-part';

/** A card of the hub, or some of its rows. It shows the settings and calls the operations of its parts, and has no box of its own in the grid. */
@Directive({ host: { style: 'display: contents' } })
export abstract class HubSection extends HubPart {}
