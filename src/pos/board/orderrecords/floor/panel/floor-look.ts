/*
 * Gathers shop features, timer options and the marketplace login into one plain object that is
 * handed to each cell. Each call builds a new object, so a caller has to compare by content.
 */
import type { TableTimers } from '../../tables/table-timers';
import type { MarketplaceLink } from '../../tools/marketplace';
import type { TableSelection } from '../table-selection';

/** What is the same for all cells. */
export function floorLook(
  { floor, target, shop }: TableSelection,
  { tableTimerOptions }: TableTimers,
  { uberLoginPeriodCheck }: MarketplaceLink,
) {
  // Without shop data, every feature reads as off.
  const features = shop.shopdata?.testfeature ?? {};
  return {
    isEdited: floor.gridEditmode,
    selectmode: target.selectmode,
    showsPax: !!(features.tablePax || (features.tableTimer && tableTimerOptions.syncTimer)),
    showsTimer: !!features.tableTimer,
    blinkTrigger: tableTimerOptions.blinkTrigger ?? 10,
    buffetIcon: features.flexgroupcat && (shop.timerServerOptions.buffetOnly ? 'restaurant' : 'restaurant-outline'),
    needsUberLogin: !uberLoginPeriodCheck,
  };
}

/**
 * Derived from the function, so a new field reaches the cells' type by itself.
 */
export type FloorLook = ReturnType<typeof floorLook>;
