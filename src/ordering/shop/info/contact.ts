import { environment } from '#platform';
import { shopAddress } from '#records';

/** Opens the shop as its takeaway code does. */
export const shareLink = (shopkey: string, name: string) => environment.appWebOrigin + shopAddress(shopkey, name, 'takeaway');
