/** What is on its way out can no longer be tapped. */
const SHOWN = ':not(.overlay-hidden, [style*="pointer-events: none"])';
/** Nobody closes loading notices and toasts. */
const FRAMES = `:is(ion-modal, ion-popover, ion-alert, ion-action-sheet)${SHOWN}`;
/** Also while it fades: what it was shown for comes only then, such as the number of a paid order. */
export const isLoading = () => !!document.querySelector('ion-loading:not(.overlay-hidden)');

/**
 * A screen marks the button that leads out of it with `way-out`, where Back has to do the same. Of several, Back takes the first that shows:
 * the arrow that leads back a step stands before the cross.
 */
const WAY_OUT = ':is([way-out], [way-out] ion-button):is(ion-button, button)';

/** Told to the document when the browser's history leads to another page, whatever lies over this one. */
export const PAGE_LEFT = 'pageleft';

interface Frame extends HTMLElement {
  backdropDismiss?: boolean;
  dismiss(data?: unknown, role?: string): Promise<boolean>;
}

const topFrame = () => Array.from(document.querySelectorAll<Frame>(FRAMES)).at(-1);

/** Whether a dialog, a question or the drawer lies over the page. */
export const isCovered = () => !!topFrame() || !!document.querySelector('ion-menu.show-menu');

/** The control kit closes what a tap beside it closes at 100, and the drawer, which lies beneath all dialogs, at 99. */
const ABOVE_DRAWER = 99.5;
/** Where the app goes back a page, at 1. */
const ABOVE_PAGES = 2;

/** Pages that wait beneath are not drawn. */
export const wayOutOf = (screen: Element | null | undefined) =>
  Array.from(screen?.querySelectorAll<HTMLElement>(WAY_OUT) ?? []).find(button => button.getClientRects().length > 0);

const pages = () => document.querySelector('ion-router-outlet');

export const wayOutOfPage = () => wayOutOf(pages());

/** Only where a finger could, which it cannot while a payment is stored. */
export function takeWayOut(button: HTMLElement | undefined) {
  if (!button?.matches('.button-disabled, :disabled, [inert] *') && !isLoading()) button?.click();
}

/** The control kit takes a toast for what lies on top, and would close nothing. */
function closeBeneathToast(frame: Frame) {
  if (frame.backdropDismiss && !isLoading()) void frame.dismiss(undefined, 'backdrop');
}

/**
 * Back leaves a page by its marked way out. Of the dialogs that a tap beside them does not close, it closes those that have one; the others
 * have to be answered.
 */
export function takeWayOutAtBack() {
  document.addEventListener('ionBackButton', event => {
    const { detail } = event as CustomEvent<{ register(priority: number, handler: () => void): void }>;
    const frame = topFrame();
    const wayOut = frame ? wayOutOf(frame) : wayOutOfPage();
    if (wayOut) detail.register(frame ? ABOVE_DRAWER : ABOVE_PAGES, () => takeWayOut(wayOut));
    else if (frame) detail.register(ABOVE_DRAWER, () => closeBeneathToast(frame));
  });
  // A swipe shows the page before at once, and could not ask. A locked device has no swipes at all.
  const allowSwipes = () => Object.assign(pages() ?? {}, { swipeGesture: !wayOutOfPage() });
  document.addEventListener('touchstart', allowSwipes, { capture: true, passive: true });
}
