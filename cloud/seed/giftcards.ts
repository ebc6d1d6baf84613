/*
 * Adds four gift cards to the table shop and a payment to one of them. Each card starts from the
 * same unissued fields, which its own entry may replace. The shop must be stored already, as the
 * online card is made from it.
 */
import { DAY_MS, type GiftCard, type Shop } from '#records';
import { soldCard } from '#records/giftcards';
import type { Seeding } from './seeding';
import { tills } from './till';

const daysAgo = (days: number) => new Date(Date.now() - days * DAY_MS);

/** The table shop sells e-gift cards. Beside those that its till takes, it has cards to activate, a shared one and one bought online. */
export function seedGiftcards({ documents }: Seeding) {
  const { table, prepay } = tills;
  const shop = documents.get<Shop>(`list/${table.key}`)!;
  const active = (days: number) => ({ isActivated: true, createdAt: daysAgo(days), activatedAt: daysAgo(days) });
  const dedication = { purchaserEmail: 'customer@example.com', recipientEmailAddress: 'anna@example.com', recipientName: 'Anna' };
  // The place decides the id and the barcode: the two empty entries are till-5 and till-6, the
  // shared card is till-7 and the online one till-8.
  const cards: Partial<GiftCard>[] = [
    {},
    {},
    {
      ...active(12),
      shopkeys: [table.key, prepay.key],
      shopnames: [table.name, prepay.name],
      name: 'Morgan Lee',
      phoneNumber: '0400 000 123',
      amount: '257.50',
      initAmount: '300',
    },
    { ...soldCard(table.key, shop, 150, dedication), ...active(3), uuid: '9000c0de-0000-4000-8000-000000000008', verificationCode: '123' },
  ];

  documents.batch(batch => {
    batch.update(`list/${table.key}`, { 'testfeature.eGiftcard': true });
    cards.forEach((fields, at) => {
      const number = { barcodeNumber: `9000 0000 0000 000${at + 5}`, cvv: '123' };
      const unissued = { shopkeys: [table.key], shopnames: [table.name], isActivated: false, createdAt: daysAgo(60) };
      batch.set(`giftcard/till-${at + 5}`, { ...number, ...unissued, ...fields });
    });
    // Explains the shared card's balance: 300 less 42.5 is 257.50. It was paid at the other shop.
    const payment = { shopkey: prepay.key, shopName: prepay.name, createdDate: daysAgo(5), giftcardPaid: '42.5', status: 'paid' };
    batch.set('giftcard/till-7/log/first', payment);
  });
}
