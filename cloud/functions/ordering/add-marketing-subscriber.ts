import { docIn, isAustralianNumber, shopPath, subscribersPath } from '#records';
import { denied, invalid } from '../../errors';
import { serverTime } from '../documents';
import type { Allowance, CloudFunction } from '../function';
import { createSubscriber, findSubscriber } from '../sms/subscribers';

/** All guests on a shop's Wi-Fi are one sender. */
const FROM_ONE_SENDER: Allowance = { times: 30, minutes: 1 };

/** Signs a table's guest up for the shop's offers. The answer never tells whether the number was known. */
export const addMarketingSubscriber: CloudFunction = {
  async call(input, { documents, limits, sender }) {
    const [shopkey, contact] = [input.id('shopkey'), input.text('contact', 20)];
    if (!/^\+?\d{9,14}$/.test(contact)) throw invalid('The contact is no phone number.');
    if (!(await documents.get(shopPath(shopkey)))?.POS_options?.tableOrderCustomerInfo) throw denied('This shop does not ask for numbers.');
    await limits.spend(`subscribe/${shopkey}/${sender}`, FROM_ONE_SENDER);

    const visit = { subscribeStatus: isAustralianNumber(contact), lastVisitDate: serverTime() };
    await documents.transaction(async transaction => {
      const known = await findSubscriber(transaction, shopkey, contact);
      if (known) transaction.update(docIn(subscribersPath(shopkey), known.id), visit);
      else await createSubscriber(transaction, documents.newId(), { ...visit, contact, shopkey });
    });
    return {};
  },
};
