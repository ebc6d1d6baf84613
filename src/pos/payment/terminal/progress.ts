/*
 * Shows one loading notice at a time against a deadline fixed at construction, so a new message
 * changes the text without extending the wait. `end` clears the field before the notice's `closed`
 * promise can report, which is how a deliberate close is told from a tap or a timeout. The two
 * functions below the class word the alerts for a failed or unknown result.
 */
import type { LoadingOptions, Messages, Notice } from '#ui';

/** Covers the screen while a terminal is at work. `gaveUp` hears when it goes by itself: tapped away, or out of time. */
export class TerminalProgress {
  private notice?: Notice;
  private readonly endsAt: number;

  constructor(
    private readonly messages: Messages,
    private readonly options: LoadingOptions & { duration: number },
    private readonly gaveUp?: () => void,
  ) {
    this.endsAt = Date.now() + options.duration;
    this.show('Processing...');
  }

  say(message: string) {
    // Once the notice has gone, later messages stay silent rather than cover the screen again.
    if (!this.notice || !message) return;
    this.end();
    this.show(message);
  }

  end() {
    this.notice?.dismiss();
    this.notice = undefined;
  }

  private show(message: string) {
    // With 60000 ms allowed and 45000 gone, a new message gets 15000. The floor of 1 keeps a late
    // one from a zero or negative duration.
    const notice = this.messages.loading(message, { ...this.options, duration: Math.max(this.endsAt - Date.now(), 1) });
    this.notice = notice;
    void notice.closed.then(() => {
      if (this.notice !== notice) return;
      this.notice = undefined;
      this.gaveUp?.();
    });
  }
}

export const tellTransactionFailed = (messages: Messages, subHeader = 'Payment has filed.', header = 'TRANSACTION FAILED') =>
  void messages.alert({ header, subHeader, backdropDismiss: false });

/** Money may have moved. */
export const tellStatusUnknown = (messages: Messages) =>
  tellTransactionFailed(messages, 'Please check eftPOS status for transaction result.', 'Status not received from eftPOS');
