import type { SessionUser } from '#app';
import type { StorageKey } from '#platform';
import { car, person, shopFront } from './icons';

/** Which panel the home page shows. */
export type Role = 'personal' | 'business' | 'driver';

export const SAVED_ROLE: StorageKey<Role> = { name: 'savedcont' };

export const roleLooks: Record<Role, { text: string; icon: string }> = {
  business: { text: 'Business', icon: shopFront },
  driver: { text: 'Driver', icon: car },
  personal: { text: 'Customer', icon: person },
};

/** The role last chosen on this device, if the user may still have it. */
export function roleFor(saved: Role | null, user: SessionUser | null | undefined): Role {
  return (saved === 'business' && user?.shopkey) || (saved === 'driver' && user?.driver) ? saved : 'personal';
}

/** The rows of the role switch. "business_select" is for somebody who has shops, but no current one. */
export function roleChoices({ shopkey, shoplist, driver }: SessionUser) {
  const choices: { text: string; icon: string; value: Role | 'business_select' }[] = [];
  if (shopkey) choices.push({ ...roleLooks.business, value: 'business' });
  else if (shoplist?.length) choices.push({ ...roleLooks.business, text: 'Business Select', value: 'business_select' });
  if (driver) choices.push({ ...roleLooks.driver, value: 'driver' });
  choices.push({ ...roleLooks.personal, value: 'personal' });
  return choices;
}
