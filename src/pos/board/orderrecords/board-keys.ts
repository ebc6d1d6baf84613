import type { StorageKey } from '#platform';
import type { DocketType } from './board-state';

/** What the board keeps on the device. */
export const boardKeys = {
  dockettype: { name: 'dockettype' } as StorageKey<DocketType>,
  awakemode: { name: 'awakemode' } as StorageKey<boolean>,
  hallMode: { name: 'hallMode' } as StorageKey<boolean>,
  showOngoingorder: { name: 'show_ongoingorder' } as StorageKey<boolean>,
};
