/*
 * Turns the flags of a menu item into an ordered list of labels, and labels into small marks of
 * icons or short text. `labelsOf` picks and orders the labels, the caller passes them in as
 * `labels`, and the computed `marks` looks up the wording, icons and look of each through `markOf`
 * for the template.
 */
import { ChangeDetectionStrategy, Component, computed, input } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { leaf, star, thumbsUp } from 'ionicons/icons';
import type { ChoiceLabel, MenuItem, MenuLabel } from '#records';
import { customChilli, useIcons } from '../icons';

useIcons({ customChilli, leaf, star, thumbsUp });

type Label = ChoiceLabel | 'thumbsup';

interface Mark {
  icons?: string[];
  short?: string;
  long: string;
  look?: string;
}

/**
 * The order of the keys is the order on screen, because `labelsOf` walks them with `Object.keys`.
 */
const MARKS: Record<MenuLabel | 'thumbsup', Mark> = {
  newmark: { short: 'NEW', long: 'NEW', look: 'new' },
  recommend: { icons: ['star'], long: 'Recommend' },
  thumbsup: { icons: ['thumbs-up'], long: 'Thumbs Up' },
  bestmenu: { short: 'Best', long: 'Best Menu' },
  popular: { short: 'Pop', long: 'Popular' },
  vegetarian: { short: 'VEG', long: 'Vegetarian' },
  vegan: { icons: ['leaf'], long: 'Vegan' },
  glutenfree: { short: 'GF', long: 'Gluten Free' },
};

function markOf(label: Label): Mark | undefined {
  if (typeof label === 'string') return MARKS[label];
  if (label?.name !== 'spicylevel' || !(label.level > 0)) return undefined;
  // Level 3 gives three chillies and level 7 gives five. The spoken label counts the icons, so
  // level 7 is read as "Spicy Level 5".
  return { icons: Array.from({ length: Math.min(label.level, 5) }, () => 'custom-chilli'), long: 'Spicy Level', look: 'hot' };
}

/** An item's labels in their fixed order. Praise alone brings no row of marks. */
export function labelsOf(menu: MenuItem): Label[] {
  if (!(menu.newmark || menu.vegetarian || menu.vegan || menu.glutenfree || menu.spicylevel)) return [];
  // An item with `popular` and `vegan` gives both, in that order; with `popular` alone it has
  // already returned empty above.
  const named = (Object.keys(MARKS) as (keyof typeof MARKS)[]).filter(label => menu[label]);
  return menu.spicylevel ? [...named, { name: 'spicylevel', level: menu.spicylevel }] : named;
}

/** The labels of an item or a choice. A screen reader always gets their long form. */
@Component({
  selector: 'app-marks',
  imports: [IonIcon],
  changeDetection: ChangeDetectionStrategy.OnPush,
  host: { class: 'sv-marks' },
  template: `
    @for (mark of marks(); track $index) {
      <span
        class="sv-mark"
        role="img"
        [class]="mark.look"
        [attr.aria-label]="mark.look === 'hot' ? mark.long + ' ' + mark.icons?.length : mark.long"
      >
        @for (icon of mark.icons; track $index) {
          <ion-icon [name]="icon" aria-hidden="true" />
        }
        {{ long() ? mark.long : mark.short }}
      </span>
    }
  `,
})
export class MarksComponent {
  readonly labels = input.required<readonly Label[]>();
  readonly long = input(false);
  /**
   * A label without a mark becomes an empty array, which `flatMap` drops.
   */
  protected readonly marks = computed(() => this.labels().flatMap(label => markOf(label) ?? []));
}
