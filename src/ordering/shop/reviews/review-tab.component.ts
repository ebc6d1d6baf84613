/*
 * Shows one shop's reviews and decides when they are first read. A new shop key brings a fresh
 * `ReviewList`, and nothing is read until the tab is active.
 */
import { Component, inject, Input, type OnChanges, type SimpleChanges } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonSpinner } from '@ionic/angular/ion-spinner';
import { chatbubbleEllipsesOutline } from 'ionicons/icons';
import { useIcons } from '#ui';
import { EmptyStateComponent } from '#ui/empty-state';
import type { ShopState } from '../shop/shop-state';
import { ReviewCardComponent } from './card/review-card.component';
import { RatingSummaryComponent } from './rating-summary.component';
import { ReviewList } from './review-list';
import { ReviewStore } from './review-store';

useIcons({ chatbubbleEllipsesOutline });

@Component({
  selector: 'app-shop-reviews',
  imports: [EmptyStateComponent, IonButton, IonSpinner, RatingSummaryComponent, ReviewCardComponent],
  templateUrl: './review-tab.component.html',
  styleUrl: './review-tab.component.scss',
})
export class ReviewTabComponent implements OnChanges {
  @Input({ required: true }) shop!: ShopState;
  /** A scanned link may be pointed at another shop while its page is open. */
  @Input({ required: true }) shopkey!: string;
  @Input() active = false;

  list!: ReviewList;

  private readonly store = inject(ReviewStore);

  ngOnChanges(changes: SimpleChanges) {
    // Comes before the load, so that the read goes to the new list. It also runs on the first
    // change, which is what gives `list` its value.
    if (changes['shopkey']) this.list = new ReviewList(this.shop, this.store);
    // A list that is still empty is tried again at the next input change; one with entries is left
    // alone.
    if (this.active && this.shopkey && !this.list.shopFeedbackArr.length) void this.list.getReview();
  }
}
