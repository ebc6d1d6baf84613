import { docIn, isApproved, isAustralianNumber, shopPath, subscribersPath } from '#records';
import { denied, invalid } from '../../errors';
import { serverTime } from '../documents';
import type { Allowance, CloudFunction } from '../function';
import { createSubscriber, findSubscriber, newSbid } from '../sms/subscribers';

/** Nothing proves that a number is the guest's own. All guests on a shop's Wi-Fi have one address. */
const FROM_ONE_ADDRESS: Allowance = { times: 60, minutes: 60 };
/** Nobody can take made-up numbers off the list again, and each campaign costs the shop a text to every one. */
const FROM_ONE_ADDRESS_IN_A_DAY: Allowance = { times: 200, minutes: 24 * 60 };

/** Signs a table's guest up for the shop's offers. The answer never tells whether the number was known. */
export const addMarketingSubscriber: CloudFunction = {
  async call(input, { documents, limits, address }) {
    const [shopkey, contact] = [input.id('shopkey'), input.text('contact', 20)];
    if (!/^\+?\d{9,14}$/.test(contact)) throw invalid('The contact is no phone number.');
    const shop = await documents.get(shopPath(shopkey));
    if (!isApproved(shop) || !shop?.POS_options?.tableOrderCustomerInfo) throw denied('This shop does not ask for numbers.');
    await limits.spend(`subscribe/${shopkey}/${address}`, FROM_ONE_ADDRESS);
    await limits.spend(`subscribe/${shopkey}/${address}/day`, FROM_ONE_ADDRESS_IN_A_DAY);

    const visit = { subscribeStatus: isAustralianNumber(contact), lastVisitDate: serverTime() };
    const sbid = await newSbid(documents);
    await documents.transaction(async transaction => {
      const known = await findSubscriber(transaction, shopkey, contact);
      // Whoever has opted out by their own link stays out, and whoever is in, perhaps from abroad, stays in: anybody can type their number here.
      const isSettled = known?.data.optDate || known?.data.subscribeStatus;
      const changes = isSettled ? { lastVisitDate: visit.lastVisitDate } : visit;
      if (known) transaction.update(docIn(subscribersPath(shopkey), known.id), changes);
      else await createSubscriber(transaction, documents.newId(), { ...visit, contact, shopkey, sbid });
    });
    return {};
  },
};
