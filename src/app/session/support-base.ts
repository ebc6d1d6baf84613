import { DestroyRef, inject, Injectable, NgZone } from '@angular/core';
import { Held, servoraSupport } from '#platform';
import { collectionPath, type Shop } from '#records';
import type { QnaEntry } from '../global-state';
import { GlobalVarService } from '../global-var.service';

/** `qna/0setting` of the support project. */
type ChatSettings = Partial<Record<'eng' | 'kor', { greeting?: string; faq?: string[] }>> & {
  systemMessage?: string;
  loggingKeyword?: string;
};

const qnaPath = collectionPath<ChatSettings & QnaEntry>('qna');
const SETTINGS_ID = '0setting';
const IDLE_AT_LATEST_MS = 10_000;

/** Reads the support chat's questions and answers into `gv`. They are large, so only a shop that has the chat pays for them. */
@Injectable({ providedIn: 'root' })
export class SupportBase {
  private readonly gv = inject(GlobalVarService);
  private readonly supportDb = inject(servoraSupport);
  private readonly zone = inject(NgZone);
  private readonly held = new Held(inject(DestroyRef));

  private asked = false;
  /** Whose conversation `gv.chatList` is. */
  private uid?: string;

  follow(shop: Shop | undefined) {
    if (this.uid !== this.gv.user?.uid) this.gv.chatList = this.gv.chatList.slice(0, 1);
    this.uid = this.gv.user?.uid;
    if (!shop?.testfeature?.aiSupport) this.held.release('read');
    else if (!this.asked) this.held.open('read', () => whenIdle(() => this.zone.run(() => void this.read())));
  }

  private async read() {
    this.asked = true;
    try {
      const docs = await this.supportDb.list({ collection: qnaPath });
      const settings = docs.find(({ id }) => id === SETTINGS_ID)?.data ?? {};
      const { greeting, faq } = settings[globalThis.navigator?.language === 'ko-KR' ? 'kor' : 'eng'] ?? {};
      this.gv.chatList[0] = greeting ?? '';
      this.gv.faqList = faq;
      this.gv.systemMessage = settings.systemMessage;
      this.gv.loggingKeyword = settings.loggingKeyword;
      this.gv.qnaList.push(...docs.filter(({ id }) => id !== SETTINGS_ID).map(({ data }) => data));
    } catch (error) {
      this.asked = false;
      console.warn('The support chat has no questions and answers.', error);
    }
  }
}

/** The browser calls back outside Angular's zone, where an open chat would not hear of the news. */
function whenIdle(work: () => void) {
  // Safari cannot tell when it is idle.
  if (typeof requestIdleCallback === 'undefined') {
    const timer = setTimeout(work, 1000);
    return () => clearTimeout(timer);
  }
  const request = requestIdleCallback(work, { timeout: IDLE_AT_LATEST_MS });
  return () => cancelIdleCallback(request);
}
