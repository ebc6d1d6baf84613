import { type ElementRef, inject, Injectable } from '@angular/core';
import { Platform } from '@ionic/angular/platform';
import { Held } from '#platform';
import { askOnce, Messages, type ToastOptions, type Wording } from '#ui';

const SHORT_ALERT_MS = 1500;

/** The board on its screen: its size, how far it is scrolled, what lies over it, and what it tells staff. */
@Injectable()
export class BoardScreen {
  private readonly messages = inject(Messages);
  private readonly platform = inject(Platform);

  /** Ends with the page. */
  readonly held = new Held();
  /** Its dialogs, and whatever else ends when another page comes to lie above. */
  readonly heldInView = new Held();
  devWidth = 0;
  devHeight = 0;
  /** The first scrolls as a whole; in split view the second, the docket list, scrolls by itself. */
  content?: ElementRef<HTMLElement>;
  scrollable_content?: ElementRef<HTMLElement>;
  /** Another page lies above the board, so no alert opens. */
  newordernoti_blocker = false;
  /** The hall screen covers the board. */
  hidecontent = false;

  measure() {
    this.devWidth = this.platform.width();
    this.devHeight = this.platform.height();
  }

  /** Asks one question of a name at a time, and withdraws it when the board is left. */
  ask<Answer>(name: string, question: Parameters<typeof askOnce<Answer>>[2]) {
    return askOnce(this.heldInView, name, question);
  }

  presentToast(message: Wording, duration = 2500, position: ToastOptions['position'] = 'bottom', color = 'dark') {
    this.messages.toast(message, { duration, position, color });
  }

  displayAlert(header: string, subHeader?: string, message?: Wording) {
    setTimeout(this.messages.alert({ header, subHeader, message }).dismiss, SHORT_ALERT_MS);
  }

  contentResetScroll() {
    this.content?.nativeElement.scrollTo({ top: 0 });
    this.scrollable_content?.nativeElement.scrollTo({ top: 0 });
  }

  scrollToReceipts() {
    this.content?.nativeElement.scrollTo({ top: this.docketsTop, behavior: 'smooth' });
  }

  /** Back to the first docket, without bringing back a floor that was scrolled away. */
  scrollToFirstDocket() {
    const page = this.content?.nativeElement;
    page?.scrollTo({ top: Math.min(page.scrollTop, this.docketsTop) });
    this.scrollable_content?.nativeElement.scrollTo({ top: 0 });
  }

  /** How far the page is scrolled when the table panel has left the screen, all but its tabs. */
  private get docketsTop() {
    const page = this.content?.nativeElement;
    return (page?.querySelector<HTMLElement>('.dockets')?.offsetTop ?? 0) - (page?.querySelector('app-state-tabs')?.clientHeight ?? 0);
  }
}
