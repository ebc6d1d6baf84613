/** Nobody closes loading notices and toasts. What is on its way out can no longer be tapped. */
const FRAMES = ':is(ion-modal, ion-popover, ion-alert, ion-action-sheet):not(.overlay-hidden, [style*="pointer-events: none"])';

/** A screen marks the button that leads out of it with `way-out`, where Back has to do the same. */
const WAY_OUT = ':is([way-out], [way-out] ion-button):is(ion-button, button):not(.button-disabled)';

/** Told to the document when the browser's history leads to another page, whatever lies over this one. */
export const PAGE_LEFT = 'pageleft';

const topFrame = () => Array.from(document.querySelectorAll<HTMLElement>(FRAMES)).at(-1);

/** Whether a dialog, a question or the drawer lies over the page. */
export const isCovered = () => !!topFrame() || !!document.querySelector('ion-menu.show-menu');

/** The control kit closes what a tap beside it closes at 100, and the drawer, which lies beneath all dialogs, at 99. */
const ABOVE_DRAWER = 99.5;

/** Of the dialogs that a tap beside them does not close, Back closes those with a marked way out. The others have to be answered. */
export function takeWayOutAtBack() {
  document.addEventListener('ionBackButton', event => {
    const { detail } = event as CustomEvent<{ register(priority: number, handler: () => void): void }>;
    const frame = topFrame();
    if (frame) detail.register(ABOVE_DRAWER, () => frame.querySelector<HTMLElement>(WAY_OUT)?.click());
  });
}
