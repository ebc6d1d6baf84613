/*
 * Draws a rating as a row of star icons that assistive technology reads as one image with one
 * label. Icons and label are both computed from the inputs.
 */
import { ChangeDetectionStrategy, Component, computed, input } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { star, starHalf, starOutline } from 'ionicons/icons';
import { useIcons } from '#ui';
import { starsOfAverage, starsOfRating } from './review-texts';

useIcons({ star, starHalf, starOutline });

@Component({
  selector: 'app-stars',
  imports: [IonIcon],
  changeDetection: ChangeDetectionStrategy.OnPush,
  host: { role: 'img', '[attr.aria-label]': 'label()' },
  template: `
    @for (icon of icons(); track $index) {
      <ion-icon [name]="icon" [class.empty]="icon === 'star-outline'" aria-hidden="true" />
    }
  `,
  styles: `
    :host {
      display: flex;
      gap: 2px;
      color: var(--sv-accent);
    }
    .empty {
      color: var(--sv-edge);
    }
  `,
})
export class StarsComponent {
  readonly rating = input.required<number>();
  readonly average = input(false);

  /**
   * The two functions differ in length: a rating of 3 gives five icons, two of them empty, while
   * an average of 3.2 gives just three.
   */
  protected readonly icons = computed(() => (this.average() ? starsOfAverage : starsOfRating)(this.rating()));
  /**
   * Rounds to one decimal: 3.666 becomes 36.66, then 37, and reads as 3.7.
   */
  protected readonly label = computed(() => `${Math.round(this.rating() * 10) / 10} of 5 stars`);
}
