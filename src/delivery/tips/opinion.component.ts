/*
 * Draws one party's star buttons with a caption and a review box, or a single sentence in their
 * place when a stored review could not be read. The stars hold no state here: a tap goes up as
 * `starTapped`, and the lit stars follow the `rating` that the parent passes back. The review text
 * is bound both ways instead, so typing reaches the parent directly.
 */
import { ChangeDetectionStrategy, Component, input, model, output } from '@angular/core';
import { star } from 'ionicons/icons';
import { useIcons } from '#ui';
import { UiModule } from '#ui/controls';

useIcons({ star });

/** One party's stars and review text. */
@Component({
  selector: 'app-opinion',
  imports: [UiModule],
  changeDetection: ChangeDetectionStrategy.OnPush,
  template: `
    @if (unreadable()) {
      <p class="sv-help">You've already rated this order. Your review cannot be shown now.</p>
    } @else {
      <div role="radiogroup" aria-label="Rating">
        @for (label of labels(); track label; let at = $index) {
          <button
            role="radio"
            [attr.aria-label]="label"
            [attr.aria-checked]="rating() === at + 1"
            [disabled]="rated()"
            (click)="starTapped.emit(at + 1)"
          >
            <ion-icon name="star" aria-hidden="true" [color]="at < rating() ? 'danger' : 'medium'" [class.off]="at >= rating()" />
          </button>
        }
      </div>
      <ion-text color="danger">{{ labels()[rating() - 1] }}</ion-text>
      <ion-textarea
        class="sv-field"
        aria-label="Review"
        [rows]="6"
        [autoGrow]="true"
        [maxlength]="800"
        [readonly]="rated()"
        [placeholder]="rated() ? alreadyRated : 'Enter your review here.'"
        [(ngModel)]="review"
      />
    }
  `,
  styles: `
    button {
      width: var(--sv-tap);
      height: var(--sv-tap);
      font-size: 2.25rem;
    }
    .off {
      opacity: 0.4;
    }
    ion-text {
      font-weight: 750;
    }
    ion-textarea {
      margin-top: var(--sv-12);
      text-align: start;
    }
  `,
})
export class OpinionComponent {
  /**
   * Counts from 1, while the stars' index counts from 0. A rating of 4 lights indexes 0 to 3 and
   * takes its caption from `labels()[3]`.
   */
  readonly rating = input.required<number>();
  readonly review = model.required<string>();
  /** They are stored, and can only be looked at. */
  readonly rated = input(false);
  /**
   * Replaces stars and text alike, so that default stars are not taken for the customer's stored
   * ones.
   */
  readonly unreadable = input(false);
  readonly starTapped = output<number>();
  /** For one to five stars. */
  readonly labels = input.required<string[]>();
  /**
   * Serves as the placeholder, so it shows only when the stored review has no text.
   */
  protected readonly alreadyRated = "You've already rated this order.";
}
