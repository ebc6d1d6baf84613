import { Component } from '@angular/core';
import type { MenuLabel, ServiceType } from '#records';
import { UiModule } from '#ui/controls';
import { MarksComponent } from '#ui/marks';
import { EditorSection } from '../section';

interface LabelCard {
  field: MenuLabel | 'thumbsup';
  text: string;
  /** Others see such a label only while the item has it. */
  forDevelopers?: string;
}

const ATTRIBUTES: LabelCard[] = [
  { field: 'newmark', text: 'New' },
  { field: 'recommend', text: 'Recommend' },
  { field: 'bestmenu', text: 'Best', forDevelopers: '(dev)' },
  { field: 'popular', text: 'Popular', forDevelopers: '(dev)' },
  { field: 'thumbsup', text: 'Thumbs Up', forDevelopers: '(drop, dev)' },
];
const DIETS: LabelCard[] = [
  { field: 'vegetarian', text: 'Vegetarian' },
  { field: 'vegan', text: 'Vegan' },
  { field: 'glutenfree', text: 'Gluten Free' },
];

const HOTTEST = 5;

/** GST, featuring, and the labels that customers see on the item. */
@Component({
  selector: 'app-editor-labels',
  imports: [UiModule, MarksComponent],
  templateUrl: './labels.component.html',
  styleUrl: './labels.component.scss',
  host: { class: 'stack' },
})
export class LabelsComponent extends EditorSection {
  protected readonly diets = DIETS;
  protected readonly spicyLevels = Array.from({ length: HOTTEST }, (_, at) => at + 1);
  protected readonly featuring = [
    { type: 'takeaway', text: 'for Takeaway' },
    { type: 'delivery', text: 'for Delivery' },
    { type: 'dinein', text: 'for Dine-In' },
  ] as const;

  protected get attributes() {
    return ATTRIBUTES.filter(({ field, forDevelopers }) => !forDevelopers || this.shop.isDeveloper || this.menu[field]);
  }

  protected get offersFeaturing() {
    return this.shop.isDeveloper || Object.values(this.menu.featuredOrderType ?? {}).some(Boolean);
  }

  protected toggleFeaturedItem(type: ServiceType) {
    this.menu.featuredOrderType = { ...this.menu.featuredOrderType, [type]: !this.menu.featuredOrderType?.[type] };
  }

  /** "Thumbs Up" is retired: it can only be cleared. */
  protected switchLabel({ field }: LabelCard) {
    this.menu[field] = field !== 'thumbsup' && !this.menu[field];
  }

  protected stepSpicyLevel() {
    const { spicylevel = 0 } = this.menu;
    this.menu.spicylevel = spicylevel >= HOTTEST ? 0 : spicylevel + 1;
  }
}
