import type { ShopSettings } from '#records/settings';

/** Switches whose changes go out together, once none of them has been touched for a moment. */
export interface SaveGroup {
  quietMs: number;
  /** Those of these fields that the shop lacks are stored along, with the value that the screen shows. */
  completes?: readonly (keyof ShopSettings)[];
}

const SHORT = 600;
/** Long enough to type in. */
const LONG = 1500;

export const saveGroups = {
  orderTypes: {
    quietMs: SHORT,
    completes: ['deliverable', 'takeawayable', 'dineinable', 'dineinOnlyInShop', 'dineinOnlyInShopMsg', 'takeawayMessageDisplay'],
  },
  paymentTypes: { quietMs: SHORT, completes: ['appPayable', 'shopPayable'] },
  posOptions: { quietMs: SHORT },
  posSwitches: { quietMs: SHORT, completes: ['showcashdrawer', 'hidePrintButton', 'lockClearRemoveBill'] },
  addOrder: { quietMs: SHORT },
  kitchenDisplay: { quietMs: SHORT },
  plateItem: { quietMs: SHORT },
  shopOptions: { quietMs: SHORT },
  pickupBoard: { quietMs: SHORT, completes: ['pickupboard_adjustsize', 'pickupboard_displayname'] },
  checkinLink: { quietMs: SHORT },
  cartOptions: { quietMs: LONG },
  customerOptions: { quietMs: LONG },
  customerTablet: { quietMs: LONG },
} satisfies Record<string, SaveGroup>;

export type SaveGroupName = keyof typeof saveGroups;
