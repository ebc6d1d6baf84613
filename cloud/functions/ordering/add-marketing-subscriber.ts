import { docIn, isApproved, isAustralianNumber, shopPath, subscribersPath } from '#records';
import { denied, invalid } from '../../errors';
import { serverTime } from '../documents';
import type { CloudFunction } from '../function';
import { createSubscriber, findSubscriber, newSbid } from '../sms/subscribers';

/** Signs a table's guest up for the shop's offers. The answer never tells whether the number was known. */
export const addMarketingSubscriber: CloudFunction = {
  async call(input, { documents, limits, address }) {
    const [shopkey, contact] = [input.id('shopkey'), input.text('contact', 20)];
    if (!/^\+?\d{9,14}$/.test(contact)) throw invalid('The contact is no phone number.');
    const shop = await documents.get(shopPath(shopkey));
    if (!isApproved(shop) || !shop?.POS_options?.tableOrderCustomerInfo) throw denied('This shop does not ask for numbers.');
    await limits.spend('numbers for offers', shopkey, address);

    const visit = { subscribeStatus: isAustralianNumber(contact), lastVisitDate: serverTime() };
    const sbid = await newSbid(documents);
    await documents.transaction(async transaction => {
      const known = await findSubscriber(transaction, shopkey, contact);
      // Whoever is in, perhaps from abroad, stays in: anybody can type their number here.
      const changes = known?.data.subscribeStatus ? { lastVisitDate: visit.lastVisitDate } : visit;
      if (known) transaction.update(docIn(subscribersPath(shopkey), known.id), changes);
      else await createSubscriber(transaction, documents.newId(), { ...visit, contact, shopkey, sbid });
    });
    return {};
  },
};
