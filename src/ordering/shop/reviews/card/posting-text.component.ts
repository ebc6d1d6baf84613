/*
 * Chooses what stands in place of a posting's text: a note when it is withheld, otherwise the
 * text, shortened until the reader opens it. The withheld check comes first, so blocked words
 * never reach the page through this component.
 */
import { Component, computed, input } from '@angular/core';
import { type Moderated, withheld } from '#records/review';
import { cutText } from '../review-texts';

/** The words of a review or a reply: whole, cut, or a note on why they are not shown. */
@Component({
  selector: 'app-posting-text',
  template: `
    @if (withheld(posting()); as reason) {
      <i class="sv-help">{{ reason === 'blocked' ? blockedNote() : 'Blocked due to lots of report.' }}</i>
    } @else {
      <span>{{ (!opened && cut()) || text() }}</span>
      @if (cut()) {
        <button [attr.aria-expanded]="opened" (click)="opened = !opened">{{ opened ? 'Hide' : 'More' }}</button>
      }
    }
  `,
  styles: `
    :host {
      line-height: 1.45;
    }
    span {
      white-space: pre-line;
    }
    button {
      margin: -12px -4px;
      padding: 12px;
      font: inherit;
      font-weight: 650;
      color: var(--ion-color-primary);
    }
  `,
})
export class PostingTextComponent {
  readonly text = input.required<string>();
  readonly posting = input.required<Moderated>();
  readonly blockedNote = input.required<string>();

  protected opened = false;
  /**
   * Empty when there is nothing to shorten; then the whole text is shown and the button is left
   * out.
   */
  protected readonly cut = computed(() => cutText(this.text()));
  protected readonly withheld = withheld;
}
