/** Two taps that follow each other so closely, and so near, are meant as one or for one thing. */
const TOGETHER_MS = 350;
const REACH_PX = 48;

/** Marks a button whose tap uses up the row, step or amount that it is meant for. The next one has come to its place by the second tap. */
const ONCE = '[tap-once]';

const SCREENS = 'ion-modal, ion-popover, ion-alert, ion-action-sheet, ion-toast, ion-menu, .ion-page';
const CONTROLS = 'ion-button, button, ion-item, a';

interface Tap {
  at: number;
  x: number;
  y: number;
  screen: Element | null;
  component: string;
  control: Element;
  /** Where the control stood. */
  top: number;
  /** What an action is called. Cards and rows change their texts with each tap. */
  action?: string;
  isOnce: boolean;
  /** Beside a dialog, where one sees what lies beneath. */
  isBeside: boolean;
}

function tapOf(event: MouseEvent): Tap {
  const target = event.target as Element;
  const screen = target.closest(SCREENS);
  const control = target.closest(CONTROLS) ?? target;
  const isOurs = (part: EventTarget) => part instanceof Element && part.localName.startsWith('app-') && !!screen?.contains(part);
  return {
    at: event.timeStamp,
    x: event.clientX,
    y: event.clientY,
    screen,
    component: event
      .composedPath()
      .filter(isOurs)
      .map(part => (part as Element).localName)
      .join(),
    control,
    top: control.getBoundingClientRect().top,
    action: target.closest('ion-button')?.textContent?.trim(),
    isOnce: !!target.closest(ONCE),
    isBeside: (event.composedPath()[0] as Element).localName === 'ion-backdrop',
  };
}

/** What was drawn since the last tap. A row that moves in its list leaves the document for a moment, and is not new. */
class Drawn {
  private readonly moved = new Set<Node>();
  private readonly drawn = new Set<Node>();
  private readonly observer = new MutationObserver(records => this.note(records));

  begin() {
    this.end();
    this.observer.observe(document.body, { childList: true, subtree: true });
  }

  end() {
    this.observer.disconnect();
    this.moved.clear();
    this.drawn.clear();
  }

  has(target: Node) {
    this.note(this.observer.takeRecords());
    return [...this.drawn].some(node => node.contains(target));
  }

  private note(records: MutationRecord[]) {
    for (const { removedNodes, addedNodes } of records) {
      for (const node of removedNodes) if (!this.drawn.has(node)) this.moved.add(node);
      for (const node of addedNodes) if (!this.moved.has(node)) this.drawn.add(node);
    }
  }
}

/**
 * The second tap of a double tap must not hit what the first has brought: "Place Order" is followed by a page with "Pay Cash" in the same
 * spot. It counts on what stood there before, and on what its own component has drawn anew, as a list or keypad; but not on another action,
 * as "Submit" in the place of "Next", nor where the first tap has made the page scroll or a list fold. After a button that is marked
 * `tap-once`, it never counts.
 */
export function ignoreStrayTaps() {
  const drawn = new Drawn();
  let last: Tap | undefined;
  let ending: ReturnType<typeof setTimeout>;

  const isStray = (tap: Tap, target: Node) => {
    if (!last || tap.at - last.at > TOGETHER_MS || Math.hypot(tap.x - last.x, tap.y - last.y) > REACH_PX) return false;
    if (last.isOnce) return true;
    if (tap.screen !== last.screen) return !last.isBeside || drawn.has(target);
    if (drawn.has(target)) return tap.component !== last.component || tap.action !== last.action;
    const { control, top, x, y } = last;
    if (tap.control === control || !control.isConnected) return false;
    // A choice that folds away does not move, but the next one is drawn in its place.
    const isReplaced = document.elementFromPoint(x, y)?.closest(CONTROLS) === tap.control;
    return isReplaced || Math.abs(control.getBoundingClientRect().top - top) > 1;
  };

  const judge = (event: MouseEvent) => {
    // Keys and the app itself click without a finger.
    if (!event.isTrusted || !event.detail) return;
    const tap = tapOf(event);
    if (isStray(tap, event.target as Node)) {
      event.preventDefault();
      event.stopImmediatePropagation();
      return;
    }
    last = tap;
    drawn.begin();
    clearTimeout(ending);
    // A slow device comes to the second tap late.
    ending = setTimeout(() => drawn.end(), 3 * TOGETHER_MS);
  };
  addEventListener('click', judge, { capture: true });
}
