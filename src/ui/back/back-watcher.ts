interface CloseWatcher {
  onclose: (() => void) | null;
  destroy(): void;
}

/** Chromium alone has them. */
const { CloseWatcher } = globalThis as { CloseWatcher?: new () => CloseWatcher };

/**
 * Chrome's Back passes over a step of the history that was added while nobody had touched the page since the last Back, and so would leave
 * a page on which a notice has opened by itself. On a phone, a close watcher hears Back first.
 */
export class BackWatcher {
  private isTouched = false;
  private watcher?: CloseWatcher;

  constructor(private readonly pressed: () => void) {
    addEventListener('pointerup', () => (this.isTouched = true), { capture: true });
    // A watcher hears Escape too, at which the control kit has closed the dialog already.
    addEventListener('keydown', ({ key }) => key === 'Escape' && this.keepWatching(false), { capture: true });
  }

  notePress() {
    this.isTouched = false;
  }

  /** Told again and again whether there is something for Back to close. */
  keepWatching(isNeeded: boolean) {
    if (!isNeeded) {
      this.watcher?.destroy();
      this.watcher = undefined;
    } else if (CloseWatcher && !this.watcher && !this.isTouched) {
      this.watcher = new CloseWatcher();
      this.watcher.onclose = () => {
        this.watcher = undefined;
        this.notePress();
        this.pressed();
      };
    }
  }
}
