/*
 * Assembles a review from the parts that draw its heading, text, stars, photos and input. The card
 * keeps no state: entry and list are passed in, and edits live in them, so they survive when the
 * card is drawn anew.
 */
import { Component, input } from '@angular/core';
import { maskedName } from '#records/review';
import { PictureDirective } from '#ui';
import type { ReviewEntry } from '../review-entry';
import type { ReviewList } from '../review-list';
import { StarsComponent } from '../stars.component';
import { PostingHeadComponent } from './posting-head.component';
import { PostingInputComponent } from './posting-input.component';
import { PostingTextComponent } from './posting-text.component';

/** One review with its photos and the shop's reply. */
@Component({
  selector: 'app-review-card',
  imports: [PictureDirective, PostingHeadComponent, PostingInputComponent, PostingTextComponent, StarsComponent],
  templateUrl: './review-card.component.html',
  styleUrl: './review-card.component.scss',
})
export class ReviewCardComponent {
  readonly entry = input.required<ReviewEntry>();
  readonly list = input.required<ReviewList>();

  /**
   * A template reaches only members of its class, so the imported function is exposed here.
   */
  protected readonly maskedName = maskedName;
}
