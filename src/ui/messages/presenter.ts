import { Injectable, Injector, NgZone } from '@angular/core';
import type { Overlay } from './overlays';
import { isFetchFailure, NOT_OPENED, reloadApp } from './reload';
import type { Outcome, Showing, View } from './views';

const loadOverlays = () => import('./overlays');
const PRELOAD_AFTER_MS = 2000;

/** Draws what `Messages` and `Dialogs` describe. It is the one thing that tests of a page replace. */
@Injectable({ providedIn: 'root' })
export class Presenter {
  constructor(
    private readonly injector: Injector,
    zone: NgZone,
  ) {
    // Not needed for the first page, but it must be here before the network goes: that is when messages matter.
    zone.runOutsideAngular(() => setTimeout(() => loadOverlays().catch(() => undefined), PRELOAD_AFTER_MS));
  }

  show(view: View): Showing {
    let early: Outcome | undefined;
    let overlay: Overlay | undefined;

    const open = async () => {
      const { createOverlay } = await loadOverlays();
      if (early) return;
      const created = await createOverlay(view, this.injector);
      if (!early) await created.present();
      overlay = created;
      if (early) created.dismiss(early);
    };
    const opened = open().catch((error: unknown) => {
      console.error(`A ${view.kind} could not be shown.`, error);
      early = { role: 'failed' };
      // With no means to show anything, every tap would go unanswered.
      const awaited = view.kind !== 'toast' || view.message === NOT_OPENED;
      if (awaited && isFetchFailure(error) && confirm(NOT_OPENED)) void reloadApp();
    });

    return {
      opened,
      closed: opened.then(() => overlay?.closed ?? early ?? {}),
      dismiss: (outcome = {}) => (overlay ? overlay.dismiss(outcome) : (early ??= outcome)),
    };
  }

  /** Whether this component is what a modal or popover shows. */
  isDialog(component: object): boolean {
    return !!frameOf(component);
  }

  /** Closes the modal or popover that shows this component; for any other component, the topmost modal. */
  async close(component: object, { data, role }: Outcome): Promise<void> {
    const { topModal } = await loadOverlays();
    await (frameOf(component) ?? (await topModal(this.injector)))?.dismiss(data, role);
  }
}

/** Ionic hands a component its frame under one of these two names. */
function frameOf({ modal, popover }: { modal?: unknown; popover?: unknown }) {
  return [modal, popover].find(frame => frame instanceof HTMLElement) as HTMLIonModalElement | HTMLIonPopoverElement | undefined;
}
