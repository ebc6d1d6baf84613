import { deviceKeys } from '#app';
import { modal } from '#ui';
import type { HomePage } from '../home.page';

// The tools that ask something before they open.

const loyaltyModal = modal(() => import('../../loyalty/loyalty.component').then(m => m.LoyaltyComponent), {
  cssClass: 'loyaltyPopup',
  htmlAttributes: { 'aria-label': 'Loyalty Program' },
});

export async function enterCustomerTablet({ gv, authdata, storage, messages, nav }: HomePage) {
  const stored = await storage.get(deviceKeys.clientTablet_number);
  if (stored != null) gv.clientTablet_number = stored;
  const typed = await messages.prompt({
    header: 'Enter Table Number',
    field: { type: 'number', label: 'Table Number', placeholder: 'Table Number', value: stored, attributes: { inputmode: 'numeric' } },
    ok: 'Enter',
  });
  if (!typed) return;

  // A tablet on a guest's table must not ring for the shop.
  for (const topic of [gv.user?.uid, gv.user?.shopkey]) if (topic) void authdata.clearfcm(topic);
  gv.clientTablet_number = Number(typed);
  storage.save(deviceKeys.clientTablet_number, gv.clientTablet_number);
  await nav.navigateRoot('/orderrecords/clienttablet');
}

export async function chooseWaitlist(page: HomePage) {
  const address = await page.messages.sheet({
    header: 'Waitlist',
    buttons: [{ text: 'Customer Waitlist Screen', value: '/queue' }, { text: 'Staff Waitlist Screen', value: '/queuesetting' }, 'Cancel'],
  });
  if (address) page.openAsRoot(address);
}

export async function enterCustomerScreen({ messages, nav }: HomePage) {
  const message = 'to exit the customer screen. You must enter the password for management';
  if (await messages.confirm({ header: 'Enter Customer Screen', message, ok: 'Confirm' })) await nav.navigateForward('/cview');
}

export async function openLoyalty(page: HomePage) {
  await page.dialogs.open(page.heldInView, loyaltyModal, {});
}
