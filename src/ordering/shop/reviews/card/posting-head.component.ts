/*
 * Works out, for the heading of a review or of its reply, whether the signed-in person may report
 * it and whether it is theirs. The kind selects which of the two the entry stands for, and the
 * list supplies the person and the shop.
 */
import { Component, input } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonIcon } from '@ionic/angular/ion-icon';
import { ellipsisHorizontal } from 'ionicons/icons';
import { useIcons } from '#ui';
import { type Posting, postingOf, type ReviewEntry } from '../review-entry';
import type { ReviewList } from '../review-list';

useIcons({ ellipsisHorizontal });

/** Who wrote a review or a reply and when, and what a signed-in person can do with it. */
@Component({
  selector: 'app-posting-head',
  imports: [IonButton, IonIcon],
  templateUrl: './posting-head.component.html',
  styleUrl: './posting-head.component.scss',
})
export class PostingHeadComponent {
  readonly kind = input.required<Posting>();
  readonly entry = input.required<ReviewEntry>();
  readonly list = input.required<ReviewList>();
  readonly author = input.required<string>();
  readonly when = input.required<string>();

  protected get posting() {
    return postingOf(this.entry(), this.kind());
  }

  protected get reportable() {
    // No report list means that nobody has reported yet, so it is reportable.
    return !this.posting.report?.some(uid => uid === this.list().uid);
  }

  protected get isOwn() {
    // A review belongs to its author, but a reply belongs to the shop: its managers all own it,
    // whoever wrote it.
    const { uid, shop } = this.list();
    return this.kind() === 'review' ? this.entry().uid === uid : shop.viewer.manager;
  }
}
