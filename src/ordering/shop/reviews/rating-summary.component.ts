/*
 * Turns a shop's rating summary into an average and a row for each star value, with the tallest
 * row marked. Everything is computed from the one input, so a new summary redraws it all, and a
 * missing one gives zeros.
 */
import { DecimalPipe } from '@angular/common';
import { ChangeDetectionStrategy, Component, computed, input } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import type { RatingSummary } from '#records';
import { getmaxratio, ratings } from '#records/review';
import { StarsComponent } from './stars.component';

@Component({
  selector: 'app-rating-summary',
  imports: [DecimalPipe, IonIcon, StarsComponent],
  changeDetection: ChangeDetectionStrategy.OnPush,
  template: `
    <div class="average">
      <b>{{ average() | number: '1.1-1' }}</b>
      <app-stars [rating]="average()" [average]="true" />
    </div>
    <ol>
      @for (row of rows(); track row.stars) {
        <li [class.most]="$index === indexOfMaxRate()">
          <span>{{ row.label }}</span>
          <div class="bar"><i [style.height.%]="row.percent"></i></div>
          <span>{{ row.stars }}<ion-icon name="star" aria-label="stars" /></span>
        </li>
      }
    </ol>
  `,
  styleUrl: './rating-summary.component.scss',
})
export class RatingSummaryComponent {
  readonly summary = input<RatingSummary | null>();

  /**
   * Also turns NaN into 0, which ?? would let through.
   */
  protected readonly average = computed(() => this.summary()?.ratingavg || 0);
  protected readonly indexOfMaxRate = computed(() => getmaxratio(this.summary()?.ratingratio));
  protected readonly rows = computed(() =>
    ratings.map(stars => {
      const percent = this.summary()?.ratingratio?.[stars]?.percent || 0;
      // The label is rounded down while the bar keeps the fraction: three equal shares of 33.3
      // read 33% each, which adds up to 99.
      return { stars, percent, label: `${Math.floor(percent)}%` };
    }),
  );
}
