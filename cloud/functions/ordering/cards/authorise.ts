/*
 * Turns an open charge into a placed order. `createOrder` gets the payment marks and a callback,
 * through which the card, the ledger entry and, for a shop that is paid directly, the payment's
 * own record join the order's batch. One new reference ties them together. If the order already
 * exists, the charge is cancelled and nothing else happens.
 */
import { randomBytes } from 'node:crypto';
import { type Shop, shopDate } from '#records';
import { isPaidDirectly } from '#records/sale';
import { chargedBill, invoiceMail } from '#records/invoice';
import { invoiceSettings } from '../../../settings';
import type { Resources } from '../../function';
import { createOrder, placedBefore } from '../orders/create-order';
import { bookDirectPayment, directPaymentMarks } from './direct-payment';
import { book, cancel, type OpenCharge } from './ledger';
import { storeCard } from './shoppers';

/** Takes the money and writes the order in one commit, so that neither is ever without the other. Then sends the tax invoice. */
export function authorise(charge: OpenCharge, resources: Resources) {
  const { documents, outbox, project, now } = resources;
  const { order, purchase } = charge;
  // It was placed in another way while the charge was waiting.
  if (placedBefore(documents, order.id)) return cancel(documents, charge);

  const shop = documents.get<Shop>(`list/${purchase.shopkey}`) ?? {};
  // The purchase counts in cents, the bill in whole units: 1250 becomes 12.5.
  const bill = chargedBill(order.orderdata, purchase.cents / 100);
  const pspReference = randomBytes(8).toString('hex').toUpperCase();
  const direct = isPaidDirectly(shop);
  createOrder(order, resources, {
    marks: { paid: 'app-paid', ...(direct ? directPaymentMarks(shop, pspReference) : { piid: pspReference, toMerchant: null }) },
    alongside(batch, placed) {
      // The card goes first, because the ledger entry records the `shopperRef` this returns.
      const shopperRef = storeCard(purchase, batch, resources);
      // The charge is spread first, so that the new status and result win over its own.
      book(batch, { ...charge, status: 'authorised', result: { resultCode: 'Authorised' }, pspReference, shopperRef });
      if (direct) bookDirectPayment(batch, { id: order.id, order: placed, bill, shop, card: purchase.card, pspReference, now });
    },
  });

  // Without an address the order stands, and just the invoice is left out.
  if (!purchase.email) return;
  const invoice = { shop, bill, order: { ...order.orderdata, timenow: shopDate(shop, now) } };
  outbox.mails.add(project, invoiceMail(invoice, purchase.email, invoiceSettings(purchase.origin)));
}
