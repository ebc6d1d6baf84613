import { InjectionToken } from '@angular/core';
import type { Shop } from '#records';
import type { Openable } from '#ui';

/** The loader of the modal that sells a shop's e-gift cards. The shop page offers them only where one is provided. */
export const giftcardSale = new InjectionToken<Openable<{ shopkey: string; shopdata: Shop }>>('giftcardSale');
