import { shopAddress } from '#records';
import type { GlobalState } from '../global-state';

/** An address to go back to, or one of the three other things that a press can mean. */
type BackStep = 'exit' | 'stay' | 'previous page' | { address: string };

const LEAD_HOME = ['/news', '/myaccount', '/register', '/orderrecords', '/contact', '/business', '/user', '/other'];
const HOME = { address: '/home' };

/** What Android's back button does at a path. */
export function backStep(path: string, tableOrder: Pick<GlobalState, 'tableorderShopkey' | 'tableorderShoptit'>): BackStep {
  if (path === '/home') return 'exit';
  if (path.startsWith('/orderrecords/clienttablet')) return 'stay';
  if (LEAD_HOME.some(start => path.startsWith(start))) return HOME;
  if (!path.includes('/thanksvisit')) return 'previous page';
  const { tableorderShopkey: shopkey, tableorderShoptit: name } = tableOrder;
  return shopkey && name ? { address: shopAddress(shopkey, name, 'takeaway') } : HOME;
}
