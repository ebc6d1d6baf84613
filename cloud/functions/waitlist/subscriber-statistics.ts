import { docIn, subscribersPath, type WaitingParty, type WaitlistStats } from '#records';
import { type Documents, serverTime } from '../documents';
import { createSubscriber, findSubscriber, newSbid } from '../sms/subscribers';

/** Counts a registration at the kiosk on the guest's subscriber record, and takes over whether they want offers. */
export async function sendWaitinglistToSubscriber(documents: Documents, shopkey: string, party: WaitingParty) {
  const sbid = await newSbid(documents);
  return documents.transaction(async transaction => {
    const known = await findSubscriber(transaction, shopkey, party.contact);
    const waitingList = { ...withVisit(known?.data.waitingList, party), waitinglistLastVisitDate: serverTime() };
    const visit = { subscribeStatus: party.smsreceive, lastVisitDate: serverTime(), waitingList };
    if (known) transaction.merge(docIn(subscribersPath(shopkey), known.id), visit);
    else await createSubscriber(transaction, documents.newId(), { shopkey, sbid, contact: party.contact, ...visit });
  });
}

function withVisit(before: WaitlistStats | undefined, party: WaitingParty) {
  const { adults, childs, infants, infantchair } = party;
  const count = before?.waitinglistCount;
  if (!count) return { adults, childs, infants, infantchair, waitinglistCount: 1, waitinglistCreatedDate: serverTime() };

  const mean = (field: 'adults' | 'childs' | 'infants' | 'infantchair') =>
    (Number(before[field] ?? 0) * count + Number(party[field])) / (count + 1);
  return {
    adults: mean('adults'),
    childs: mean('childs'),
    infants: mean('infants'),
    infantchair: mean('infantchair'),
    waitinglistCount: count + 1,
  };
}
