import { InjectionToken } from '@angular/core';
import type { Shop } from '#records';
import type { Dialog } from '#ui';

/** The modal that sells a shop's e-gift cards. The shop page offers them only where one is provided. */
export const giftcardSale = new InjectionToken<Dialog<{ opensWith: { shopkey: string; shopdata: Shop } }>>('giftcardSale');
