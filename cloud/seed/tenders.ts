/*
 * Adds ways to pay to the example tills: terminal accounts for two of them, gift cards and
 * vouchers for the table shop. The tills' shops must be seeded first, since one is read and both
 * are updated.
 */
import { DAY_MS, type GiftCard, type Shop, type Voucher } from '#records';
import type { Seeding } from './seeding';
import { tills } from './till';

const inDays = (days: number) => new Date(Date.now() + days * DAY_MS);

/** Numbered "9000 0000 0000 0001" and on, all with the CVV 123. */
const giftcards: Partial<GiftCard>[] = [
  { amount: '50.00' },
  { amount: '0.00' },
  { activatedAt: inDays(-1200) },
  { isActivated: false, deactivatedDetail: 'Reported lost' },
];

/**
 * Each entry lists only what differs from a fixed voucher of 10 that is unused and lasts a year.
 */
const vouchers: Record<string, Partial<Voucher>> = {
  TENFLAT222222: {},
  TENPERCENT222: { type: 'percent', amount: null, percentage: 10 },
  SPEND32222222: { minUsageAmount: 30 },
  USED222222222: { used: true },
  ENDED22222222: { expired: true },
};

/** The example tills get terminal accounts, and the table shop gift cards and vouchers to take. */
export function seedTenders({ documents }: Seeding) {
  const { key: shopkey, name: shopname } = tills.table;
  // The flags are read so that they can be written back with the new ones; setting the map without
  // them would lose them.
  const { testfeature } = documents.get<Shop>(`list/${shopkey}`)!;
  documents.batch(batch => {
    for (const { key } of [tills.table, tills.prepay]) {
      const detail = { storeName: key, defaultDeviceID: `terminal-${key}`, balanceAccID: `balance-${key}` };
      batch.update(`list/${key}`, { EFTPOS: { mode: 'servora', detail } } satisfies Shop);
    }
    batch.update(`list/${shopkey}`, { testfeature: { ...testfeature, giftcard: true, voucher: true, rewards: true } } satisfies Shop);

    giftcards.forEach((fields, at) => {
      const card: GiftCard = { barcodeNumber: `9000 0000 0000 000${at + 1}`, cvv: '123', shopkeys: [shopkey], amount: '25.00' };
      // `fields` comes last to override the defaults: the first card has 50.00 left of 50.00, the
      // second nothing, the others 25.00.
      batch.set(`giftcard/till-${at + 1}`, { ...card, initAmount: '50.00', isActivated: true, activatedAt: inDays(-30), ...fields });
    });
    for (const [code, fields] of Object.entries(vouchers)) {
      const voucher: Voucher = { code, shopkey, shopname, type: 'fixed', amount: 10, used: false, expireDate: inDays(365) };
      batch.set(`voucher/${code}`, { ...voucher, issuedDate: inDays(-1), printCount: 1, ...fields });
    }
  });
}
