import { plainShopkey } from '#records';
import { parseFieldPath, valueAt } from './firestore/field-path';
import type { Attempt, Guard } from './firestore/guard';
import { numberOf } from './firestore/values';
import type { Fields } from './firestore/wire';
import { isId } from './input';

/** Whoever asks the cloud for something. What they have it do is counted. */
export interface Sender {
  /**
   * Strangers count by their network address. Members of an approved shop count one by one, so that nobody else on its Wi-Fi uses up what
   * its tills need.
   */
  countedAs: string;
  /** The approved shop for which they work now, or `PLATFORM`. Strangers have none: anybody can open an account, and a shop. */
  workplace?: string;
  uid?: string;
}

export const isStranger = ({ workplace }: Sender) => workplace === undefined;

const PLATFORM = 'the platform';

/** Where documents name their shop. */
const SHOPKEYS = ['shopkey', 'detail.shopkey', 'shop.shopkey', 'shopID'].map(parseFieldPath);

export function shopkeyIn(fields: Fields | undefined) {
  const found = fields && SHOPKEYS.map(path => valueAt(fields, path)).find(value => value && 'stringValue' in value);
  return found && 'stringValue' in found ? found.stringValue : undefined;
}

/** Tells by the access rules who works where. */
export class Workplaces {
  constructor(private readonly guard: Guard) {}

  senderOf(attempt: Attempt, address: string): Sender {
    const uid = attempt.caller.kind === 'user' ? attempt.caller.uid : undefined;
    const shop = this.approvedShop(attempt);
    if (!this.worksAt(attempt, shop)) return { countedAs: address, uid };
    return { countedAs: `${address} staff ${uid}`, uid, workplace: shop ?? PLATFORM };
  }

  /** The shop that is named, or else the caller's own. One that the platform has not approved counts as none. */
  approvedShop({ caller, stored }: Attempt, named?: string): string | undefined {
    const own = caller.kind === 'user' ? shopkeyIn(stored(`user/${caller.uid}`)) : undefined;
    const shopkey = plainShopkey(named ?? own ?? '');
    const status = isId(shopkey) ? stored(`list/${shopkey}`)?.['status'] : undefined;
    return status && numberOf(status) ? shopkey : undefined;
  }

  /** The platform's own people work at every shop, and they alone where there is none. */
  worksAt(attempt: Attempt, shop: string | undefined): boolean {
    const readByStaff = shop ? `list/${shop}/private/roles` : 'wishstore/any';
    // As an attempt of its own, this uses up none of the look-ups that the rules may make for the request.
    return attempt.caller.kind === 'owner' || this.guard.mayGet({ ...attempt }, readByStaff);
  }
}
