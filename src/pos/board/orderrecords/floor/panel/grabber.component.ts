/*
 * Turns pointer movement on the panel's edge into a panel width. A press starts a grab, a move of
 * more than 4 pixels makes it a drag, and losing the pointer capture ends it: a drag is saved,
 * while a tap counts towards the double tap.
 */
import { Component, Input } from '@angular/core';
import type { SplitView } from '../split-view';

/** From the panel's edge to the middle of the grabber. */
const REACH = 15;
const DOUBLE_TAP_MS = 500;

/** Drags the edge between floor and dockets, by mouse or finger. Two taps put it back. */
@Component({
  selector: 'app-panel-grabber',
  host: {
    id: 'grabber',
    role: 'separator',
    'aria-label': 'Width of the table panel',
    '(pointerdown)': 'grab($event)',
    '(pointermove)': 'drag($event)',
    '(lostpointercapture)': 'drop($event)',
  },
  template: '',
  styles: `
    :host {
      position: absolute;
      z-index: 5;
      inset: 0 -30px 0 auto;
      display: grid;
      place-items: center;
      width: 30px;
      cursor: col-resize;
      touch-action: none;
      user-select: none;
    }
    :host::before {
      content: '';
      width: 12px;
      height: 72px;
      border-radius: var(--sv-r-s);
      background: var(--ion-color-danger);
      box-shadow: var(--sv-lift);
    }
  `,
})
export class GrabberComponent {
  @Input({ required: true }) split!: SplitView;

  private grabbing?: { x: number; hasMoved: boolean };
  /**
   * Makes the gap before the first tap infinite, so that it cannot pass for a second one.
   */
  private lastTap = -Infinity;

  protected grab({ target, pointerId, clientX }: PointerEvent) {
    // Moves keep arriving once the pointer has left the narrow strip, and drop also runs when the
    // browser cancels the pointer.
    (target as Element).setPointerCapture(pointerId);
    this.grabbing = { x: clientX, hasMoved: false };
  }

  protected drag({ clientX }: PointerEvent) {
    if (!this.grabbing) return;
    // A finger that taps never stands quite still.
    this.grabbing.hasMoved ||= Math.abs(clientX - this.grabbing.x) > 4;
    if (this.grabbing.hasMoved) this.split.resizer(clientX - REACH);
  }

  protected drop({ timeStamp }: Event) {
    // Taps at 1000 and 1400 ms reset the width; at 1000 and 1600 ms the later one becomes the new
    // first tap.
    if (this.grabbing?.hasMoved) void this.split.savePanelsize_table();
    else if (timeStamp - this.lastTap < DOUBLE_TAP_MS) void this.split.resetPanelwidth();
    else this.lastTap = timeStamp;
    this.grabbing = undefined;
  }
}
