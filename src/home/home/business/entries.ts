import { modal } from '#ui';
import type { HomePage } from '../home.page';

// The tools that are more than a route.

const loyaltyModal = modal(() => import('../../loyalty/loyalty.component').then(m => m.LoyaltyComponent), {
  cssClass: 'loyaltyPopup',
  htmlAttributes: { 'aria-label': 'Loyalty Program' },
});

const chatbotModal = modal(() => import('../../chatbot/chatbot.component').then(m => m.ChatbotComponent), {
  cssClass: 'chatbot',
  htmlAttributes: { 'aria-label': 'Support' },
});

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

export async function createChatbotModal(page: HomePage) {
  await page.dialogs.open(page.heldInView, chatbotModal, {});
}

export async function linkMarketplace({ injector, messages }: HomePage, code: string, state: string | null) {
  const loaded = await import('../../marketplace/store-link').catch(() => messages.offerReload());
  if (loaded) await injector.get(loaded.StoreLink).connect(code, state);
}
