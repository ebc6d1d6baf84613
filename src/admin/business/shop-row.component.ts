/*
 * Shows one shop and passes on what is tapped, changing nothing itself. The badge, picture, date
 * and tiles are computed from the `row` input. They follow a change because PagedList puts a new
 * row object in place of the old one; altering a row in place would leave them as they were.
 */
import { ChangeDetectionStrategy, Component, computed, input, output, signal } from '@angular/core';
import type { Doc } from '#platform';
import { storedPicture } from '#platform/files';
import { type Shop, toDate } from '#records';
import { useIcons } from '#ui';
import { UiModule } from '#ui/controls';
import * as adminIcons from '../icons';
import { isSwitchedOn, statusBadge } from './shop-lists';

useIcons(adminIcons);

/**
 * `as const` keeps the action names as literal types, from which Action below is built.
 */
const SWITCHES = [
  { label: 'Delivery', icon: 'bicycle', field: 'deliverable', action: 'deliveryToggle' },
  { label: 'Takeaway', icon: 'bag-handle', field: 'takeawayable', action: 'takeawayToggle' },
  { label: 'Dine-in', icon: 'restaurant', field: 'dineinable', action: 'dineinToggle' },
  { label: 'App Pay', icon: 'card', field: 'appPayable', action: 'apppay' },
  { label: 'Shop Pay', icon: 'cash', field: 'shopPayable', action: 'shoppay' },
] as const;

/**
 * Each value is also the name of a ShopActions method that takes the row, so renaming one means
 * renaming the other.
 */
type Action =
  | (typeof SWITCHES)[number]['action']
  | 'updatestate'
  | 'changeowner'
  | 'showmember'
  | 'itemcountUpdate'
  | 'openshop'
  | 'edit'
  | 'addtoshoplist';

/** A shop as one line, which a tap opens into its card. */
@Component({
  selector: 'app-shop-row',
  imports: [UiModule],
  changeDetection: ChangeDetectionStrategy.OnPush,
  templateUrl: './shop-row.component.html',
  styleUrl: './shop-row.component.scss',
  host: { class: 'sv-card' },
})
export class ShopRowComponent {
  readonly row = input.required<Doc<Shop>>();
  readonly position = input.required<number>();
  /** The weekday whose hours are shown. */
  readonly day = input.required<number>();
  readonly forDeveloper = input(false);
  readonly asked = output<Action>();
  readonly copied = output<string>();

  readonly opened = signal(false);
  readonly picture = computed(() => storedPicture(this.row().data.imgthumb?.url));
  readonly badge = computed(() => statusBadge(this.row().data));
  readonly lastupdate = computed(() => toDate(this.row().data.lastupdate));
  /**
   * The five switches use the same defaults as the action that flips them, so a tap turns round
   * what is seen. The Owner tile is added apart, because it is on when the shop has a uid and not
   * by a switch field.
   */
  readonly tiles = computed(() => {
    const shop = this.row().data;
    const switches = SWITCHES.map(tile => ({ ...tile, on: isSwitchedOn(shop, tile.field) }));
    return [...switches, { label: 'Owner', icon: 'person', action: 'changeowner' as const, on: !!shop.uid }];
  });
}
