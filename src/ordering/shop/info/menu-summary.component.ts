/*
 * Pairs the count fields of a menu with the caption and the text or icon that stand for them, and
 * takes the counts as inputs without adding anything up.
 */
import { Component, input } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import type { ShopMenu } from '../shop/menu/shop-menu';

type Counts = ShopMenu['ingredientCount'];

/**
 * The field names are checked against the menu's own counts, so a field renamed there stops
 * compiling here.
 */
const MARKS: { field: Exclude<keyof Counts, 'spicylevelarr'>; caption: string; text?: string; icon?: string }[] = [
  { field: 'newmark', caption: 'New', text: 'NEW' },
  { field: 'recommend', caption: 'Recommend', icon: 'star' },
  { field: 'vegan', caption: 'Vegan', icon: 'leaf' },
  { field: 'vegetarian', caption: 'Vegetarian', text: 'VEG' },
  { field: 'glutenfree', caption: 'Gluten Free', text: 'GF' },
];

/** For developers: how many items carry each mark. */
@Component({
  selector: 'app-menu-summary',
  imports: [IonIcon],
  templateUrl: './menu-summary.component.html',
  styleUrl: './menu-summary.component.scss',
})
export class MenuSummaryComponent {
  readonly market = input.required<boolean>();
  readonly total = input.required<number>();
  readonly counts = input.required<Counts>();

  spicytoggle = false;

  protected readonly marks = MARKS;
  /**
   * Arrays of one to five empty slots to repeat over: the third is three times undefined.
   */
  protected readonly chillies = [1, 2, 3, 4, 5].map(length => Array.from({ length }));
}
