import type { NavController } from '@ionic/angular/nav-controller';
import type { DeviceStorage, Held } from '#platform';
import { askOnce, type Messages } from '#ui';
import { deviceKeys } from '../device-keys';
import type { GlobalVarService } from '../global-var.service';
import type { AuthDataService } from '../session/auth-data.service';

interface Opener {
  gv: GlobalVarService;
  authdata: AuthDataService;
  storage: DeviceStorage;
  messages: Messages;
  nav: NavController;
}

/** For whoever opens a screen for guests: in a shop without that code, an empty entry leaves it, and leads into the staff's app. */
export const guestsCanLeave = ({ codes }: Pick<AuthDataService, 'codes'>) =>
  codes && !codes.password_manage
    ? 'Your shop has no password for management yet, so guests can leave this screen too. Please set one in the settings first.'
    : undefined;

/** Only the password leads back from a screen for guests, so whoever opens one is told before. A shop without a password is not asked. */
export async function agreesToLock(held: Held, screen: string, { authdata, messages }: Pick<Opener, 'authdata' | 'messages'>) {
  const question = { header: `Enter ${screen}`, message: 'To leave it, enter the password for management.', ok: 'Confirm' };
  return !!guestsCanLeave(authdata) || !!(await askOnce(held, 'lock', () => messages.confirm(question)));
}

/** Asks for a table, and makes this device its customer tablet. The field is empty: staff typed the number behind that of the last table. */
export async function enterCustomerTablet({ gv, authdata, storage, messages, nav }: Opener) {
  const typed = await messages.prompt({
    header: 'Enter Table Number',
    message: guestsCanLeave(authdata),
    field: { type: 'number', label: 'Table Number', placeholder: 'Table Number', attributes: { inputmode: 'numeric' } },
    ok: 'Enter',
  });
  if (!typed) return;

  // A tablet on a guest's table must not ring for the shop.
  for (const topic of [gv.user?.uid, gv.user?.shopkey]) if (topic) void authdata.clearfcm(topic);
  gv.clientTablet_number = Number(typed);
  storage.save(deviceKeys.clientTablet_number, gv.clientTablet_number);
  await nav.navigateRoot('/orderrecords/clienttablet');
}
