/*
 * Runs a support chat in which each question becomes a vector, the closest stored question is
 * looked up by that vector, and the pair found goes to the text AI as an example. `sendPrompt`
 * drives this and `answerTo` does the asking. The visible conversation is `gv.chatList`, which
 * outlives the component, while `messageHistory` holds what the AI is sent and starts empty with
 * each component. Entry 0 of the list is no question, so questions stand at odd places and replies
 * at even ones, and every push has to keep that alternation.
 */
import { Component, DestroyRef, type DoCheck, inject, type OnInit, ViewChild } from '@angular/core';
import { IonContent } from '@ionic/angular/ion-content';
import { arrowUp, chatbubbles } from 'ionicons/icons';
import { GlobalVarService, type QnaEntry } from '#app';
import { environment, Held } from '#platform';
import { Dialogs, useIcons } from '#ui';
import { UiModule } from '#ui/controls';
import { type ChatMessage, GptService } from './gpt.service';
import { embeddingArrToString, nearest } from './vectors';

useIcons({ arrowUp, chatbubbles });

const SUGGESTIONS = 2;

/**
 * Shuffles a copy from the back, swapping each place with a random one at or before it, so `list`
 * keeps its order. With three entries, place 2 swaps with one of 0 to 2, then place 1 with 0 or 1.
 * A `count` beyond the length returns the whole list.
 */
function getRandomValuesFromArray<T>(list: readonly T[], count: number): T[] {
  const shuffled = [...list];
  for (let at = shuffled.length - 1; at > 0; at--) {
    const other = Math.floor(Math.random() * (at + 1));
    [shuffled[at], shuffled[other]] = [shuffled[other], shuffled[at]];
  }
  return shuffled.slice(0, count);
}

/** The support chat: the text AI answers a question with the most similar stored one as its example. */
@Component({
  selector: 'app-chatbot',
  imports: [UiModule],
  templateUrl: './chatbot.component.html',
  styleUrl: './chatbot.component.scss',
})
export class ChatbotComponent implements OnInit, DoCheck {
  declare readonly closesWith: { chatList: string[] };

  @ViewChild(IonContent) private scroller?: IonContent;
  readonly gv = inject(GlobalVarService);
  private readonly gptService = inject(GptService);
  private readonly dialogs = inject(Dialogs);
  private readonly held = new Held(inject(DestroyRef));

  /** What the service has been told since the chat was opened. */
  messageHistory: ChatMessage[] = [];
  prompt = '';
  /** The text input is locked, after a failure. */
  inputEnable = false;
  /** Nothing was typed before sending. */
  inputValid = false;
  showPopup = true;

  /** The last text is a question, perhaps one from before the chat was closed. */
  get showLoading() {
    // With the opening entry alone the length is 1 and nothing is pending; a question makes it 2,
    // its reply 3.
    return this.gv.chatList.length % 2 === 0;
  }

  ngOnInit() {
    // An empty list has the even length 0 and would count as loading, which blocks sending, so the
    // opening entry must exist first.
    this.gv.chatList[0] ??= '';
    this.scrollToBottom();
  }

  /** The questions may arrive after the chat was opened. */
  ngDoCheck() {
    const { faqList = [] } = this.gv;
    // Once cut to two, the list no longer exceeds the limit, so later checks leave the choice
    // alone instead of reshuffling it.
    if (faqList.length > SUGGESTIONS) this.gv.faqList = getRandomValuesFromArray(faqList, SUGGESTIONS);
  }

  dismiss() {
    return this.dialogs.close(this, { chatList: this.gv.chatList });
  }

  async sendPrompt() {
    if (this.showLoading) return;
    this.inputValid = !this.prompt;
    if (this.inputValid) return;
    // The next person gets another list, into which this answer must not go.
    const { chatList } = this.gv;
    // Pushed before the first `await`, so a second tap already finds `showLoading` true and
    // returns.
    chatList.push(this.prompt);
    this.scrollToBottom();
    try {
      const answer = await this.answerTo(this.prompt);
      chatList.push(answer);
      this.messageHistory.push({ role: 'assistant', content: answer });
      this.prompt = '';
    } catch (error) {
      console.warn('The question was not answered.', error);
      // The failure text takes the place of the reply, which keeps the alternation and ends the
      // loading state.
      chatList.push('Prompt error, Please push new chat button');
      this.inputEnable = true;
    }
    this.scrollToBottom();
  }

  async sendPromptFromFAQ(question: string) {
    // Checked before `prompt` is set, so that a tap during a pending answer does not overwrite the
    // field.
    if (this.showLoading) return;
    this.prompt = question;
    await this.sendPrompt();
  }

  newChat() {
    // `slice` makes a new array, so an answer still on its way lands in the list left behind and
    // not among the new entries.
    this.gv.chatList = this.gv.chatList.slice(0, 1);
    this.messageHistory = [];
    this.inputEnable = this.inputValid = false;
    this.showPopup = true;
  }

  closePopup() {
    this.showPopup = false;
  }

  scrollToBottom() {
    // `scroller` is looked up when the delay is over, because `ngOnInit` calls this before the
    // view query has been filled.
    this.held.after('scroll', 150, () => void this.scroller?.scrollToBottom(300));
  }

  /**
   * The vectors are mapped in list order, so the result is also a place in `qnaList`. It is 0 for
   * an empty list too, where `at(0)` then gives `undefined`.
   */
  checkSimilarity(vector: number[]) {
    return nearest(
      vector,
      this.gv.qnaList.map(({ embedding }) => embedding),
    );
  }

  messageListBuilder(question: string, entry?: QnaEntry) {
    const example = entry ? ` prompt: ${entry.prompt}completion: ${entry.completion}` : '';
    this.messageHistory.push({ role: 'system', content: (this.gv.systemMessage ?? '') + example }, { role: 'user', content: question });
  }

  private async answerTo(prompt: string): Promise<string> {
    const vector = await this.gptService.embedding(prompt);
    const entry = this.gv.qnaList.at(this.checkSimilarity(vector));
    this.messageListBuilder(prompt, entry);
    const completion = (await this.gptService.createCompletion(this.messageHistory)).choices[0].message.content;

    // An unset keyword turns the check off; without the first half, an empty one would be found in
    // every completion.
    const isUnanswered = !!this.gv.loggingKeyword && completion.includes(this.gv.loggingKeyword);
    const answer = { completion, embedding: embeddingArrToString(vector), similarPrompt: entry?.prompt ?? null };
    // Recorded before the contact note is appended, so the record holds the bare completion.
    this.gptService.record(prompt, isUnanswered ? undefined : answer);
    if (isUnanswered || !entry) return completion;

    // The count sits on the shared entry, not on this chat. The first answer from an entry makes
    // it 1 and stays plain; the second makes it 2 and brings the note.
    entry.count = (entry.count ?? 0) + 1;
    const note = environment.support.contactNote[globalThis.navigator?.language === 'ko-KR' ? 'kor' : 'eng'];
    return entry.count > 1 ? `${completion}\n${note}` : completion;
  }
}
