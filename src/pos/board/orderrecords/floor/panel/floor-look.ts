import type { Board } from '../../../board';

/** What is the same for all cells. */
export function floorLook({ gridEditmode, selectmode, shopdata, tableTimerOptions, timerServerOptions, uberLoginPeriodCheck }: Board) {
  const features = shopdata?.testfeature ?? {};
  return {
    isEdited: gridEditmode,
    selectmode,
    showsPax: !!(features.tablePax || (features.tableTimer && tableTimerOptions.syncTimer)),
    showsTimer: !!features.tableTimer,
    blinkTrigger: tableTimerOptions.blinkTrigger ?? 10,
    buffetIcon: features.flexgroupcat && (timerServerOptions.buffetOnly ? 'restaurant' : 'restaurant-outline'),
    needsUberLogin: !uberLoginPeriodCheck,
  };
}

export type FloorLook = ReturnType<typeof floorLook>;
