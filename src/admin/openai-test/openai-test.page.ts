/*
 * Sends typed text to a completion endpoint with a prompt that asks for four translations as JSON,
 * and shows them in a card. The prompt builder names the wanted keys, and the parser relies on the
 * answer using those same keys.
 */
import { Component, inject } from '@angular/core';
import { CloudFunctions } from '#platform';
import { UiModule } from '#ui/controls';
import { DevHeaderComponent } from '../servora-dev-home/dev-header.component';

type Translation = Partial<Record<'english' | 'korean' | 'chinese' | 'japanese', string>>;

const LANGUAGES = ['English', 'Korean', 'Traditional Chinese', 'Japanese'];
/**
 * These keys have to match those of Translation, which the template reads.
 */
const ANSWER_FORM = { english: 'translatedValue', korean: 'translatedValue', chinese: 'translatedValue', japanese: 'translatedValue' };

const defaultParams = { model: 'text-davinci-003', temperature: 0.4, max_tokens: 500, top_p: 1, frequency_penalty: 0, presence_penalty: 0 };

export const setCommandSentenceFormat = (text: string) =>
  `Correct grammar  and Translate to ${LANGUAGES.join()} convert into JSON fileas ${JSON.stringify(ANSWER_FORM)}"${text}"`;

/** Tries the text AI as a translator. */
@Component({
  selector: 'app-openai-test',
  imports: [UiModule, DevHeaderComponent],
  template: `
    <app-dev-header heading="openai-test" />
    <ion-content>
      <div class="column">
        <ion-input class="sv-field" aria-label="Text" placeholder="ex) hello" [(ngModel)]="inputText" />
        <ion-button color="danger" (click)="onTranslation()">Translation</ion-button>
        @if (transTexts) {
          <div class="sv-card">
            <p>English: {{ transTexts.english }}</p>
            <p>Korean: {{ transTexts.korean }}</p>
            <p>Japanese: {{ transTexts.japanese }}</p>
            <p>Chinese: {{ transTexts.chinese }}</p>
          </div>
        }
      </div>
    </ion-content>
  `,
  styleUrl: '../servora-dev-home/dev-page.scss',
})
export class OpenaiTestPage {
  private readonly functions = inject(CloudFunctions);
  inputText = '';
  transTexts?: Translation;

  async onTranslation() {
    // A failed call is logged and yields undefined, so the card keeps its earlier translations.
    const text = await this.receiveResult(setCommandSentenceFormat(this.inputText)).catch(console.warn);
    if (typeof text === 'string') this.setLanguageTranslateResult(text);
  }

  private async receiveResult(prompt: string) {
    const answer = await this.functions.post<{ choices?: { text?: string }[] }>('/textCompletion', { ...defaultParams, prompt });
    // An answer without choices gives undefined, which the caller passes over.
    return answer?.choices?.[0]?.text;
  }

  private setLanguageTranslateResult(text: string) {
    try {
      // The spread turns a parsed null into an empty object.
      this.transTexts = { ...(JSON.parse(text) as Translation) };
    } catch {
      // An empty object is still truthy: the card appears, with its four lines blank.
      this.transTexts = {};
    }
  }
}
