import { inject, Injectable, NgZone } from '@angular/core';
import { Held, type Release } from '#platform';

const SIGNS_OF_LIFE = ['pointerdown', 'pointermove', 'keydown', 'wheel'];

/** Notices that whoever used a public screen has walked away. */
@Injectable({ providedIn: 'root' })
export class IdleGuard {
  private readonly zone = inject(NgZone);

  /** Calls `action` after every `ms` without a touch, a move of the mouse or a key. Those have nothing checked. */
  watch(ms: number, action: () => void): Release {
    const held = new Held();
    const restart = () => held.every('idle', ms, () => this.zone.run(action));
    this.zone.runOutsideAngular(() => {
      restart();
      for (const sign of SIGNS_OF_LIFE) {
        held.open(sign, () => {
          globalThis.document?.addEventListener(sign, restart, { capture: true, passive: true });
          return () => globalThis.document?.removeEventListener(sign, restart, { capture: true });
        });
      }
    });
    return () => held.releaseAll();
  }
}
