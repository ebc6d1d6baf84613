import {
  docIn,
  isApproved,
  lastNumberPath,
  nameOfShop,
  qrLinkPath,
  type Shop,
  shopPath,
  ShopStatus,
  smsOutboxPath,
  toDate,
  waitingEntryPath,
  type WaitingParty,
  withZone,
} from '#records';
import {
  callingPeriod,
  entriesOf,
  isWithin,
  kioskEstimate,
  kioskNotice,
  lastNumber,
  numberAfter,
  phoneEstimate,
  phoneNotice,
  registeredIn,
  type RegistrationAnswer,
  runningDay,
  TEST_CONTACT,
  textsAtRegistration,
  waitSettings,
} from '#records/waitlist';
import { CloudError, denied, invalid, notFound } from '../../errors';
import { type Input, isGeneratedId, isId } from '../../input';
import { isMemberOf, requireMember, uidOf } from '../access';
import { serverTime, type Transaction } from '../documents';
import type { CloudFunction, Context } from '../function';
import { webOriginOf } from '../web-origin';
import { mostPartiesAt } from './keep-line';
import { sendWaitinglistToSubscriber } from './subscriber-statistics';
import { mayText } from './text-party';

/** Where a party registers: at the shop's kiosk, or else on a phone of its own. */
interface Door {
  atKiosk: boolean;
  shopkey: string;
  shopName: string;
  shop: Shop;
}

interface Registration extends Door {
  id: string;
  party: WaitingParty;
  deviceZone?: string;
  withText: boolean;
}

/** Puts a party on a shop's waiting list: its number, its entry and its SMS are stored together. */
export const joinWaitlist: CloudFunction = {
  async call(input, context): Promise<RegistrationAnswer> {
    const { documents, limits, address } = context;
    const id = input.id('id');
    // It stands in the message, which the sender must have no way to word.
    if (!isGeneratedId(id)) throw invalid('"id" must be a generated id.');
    const door = await doorOf(input, context);
    const party = partyOf(input.object('party'), door);

    const isRepeated = !!(await documents.get(waitingEntryPath(id)));
    if (!isRepeated) {
      requireOpen(door, isMemberOf(door.shop, uidOf(context)));
      if (!door.atKiosk) await limits.spend('waiting parties', door.shopkey, address);
    }
    const withText = !isRepeated && isTextDue(door, party.contact) && (await mayText(door.shopkey, party.contact, context));
    const registration = { ...door, id, party, withText, deviceZone: input.optionalText('timeZoneId', 100) };
    const { isNew, ...answer } = await documents.transaction(transaction => register(transaction, registration, context));

    if (isNew && door.atKiosk) {
      const tell = (error: unknown) => console.error('A visit was not counted.', error);
      await sendWaitinglistToSubscriber(documents, door.shopkey, party).catch(tell);
    }
    return answer;
  },
};

async function doorOf(input: Input, context: Context): Promise<Door> {
  const atKiosk = !input.has('qrkey');
  const link = atKiosk ? undefined : await context.documents.get(qrLinkPath(input.id('qrkey')));
  const shopkey = atKiosk ? input.id('shopkey') : link?.shopkey;
  if (atKiosk) await requireMember(context, shopkey);
  const shop = isId(shopkey) && (await context.documents.get(shopPath(shopkey)));
  if (!shop) throw notFound('There is no such shop.');
  return { atKiosk, shopkey, shop, shopName: nameOfShop(shop) };
}

function partyOf(sent: Input, { atKiosk, shop }: Door): WaitingParty {
  const contact = sent.text('contact', 20);
  if (!/^\+(61|82)\d{8,11}$/.test(contact)) throw invalid('The contact is no phone number.');
  const [adults, childs, infants] = ['adults', 'childs', 'infants'].map(name => Math.floor(sent.number(name, 0, 10_000)));
  if (!adults && !childs) throw invalid('Infants alone are no party.');
  // Both lists may be a stranger's, and thousands long.
  const chosen = new Set([sent.values['preferenceList']].flat());
  const preferenceList = waitSettings(shop.waitconfig).preferenceList.filter(name => chosen.has(name));
  const [infantchair, smsreceive] = [sent.flag('infantchair'), sent.flag('smsreceive')];
  return { contact, adults, childs, infants, infantchair, smsreceive, ...(atKiosk && { preferenceList }) };
}

/** Anybody can found a shop: until it is approved, strangers tell it no numbers. */
function requireOpen({ atKiosk, shop: { status, waitconfig } }: Door, isMember: boolean) {
  const isPending = status === ShopStatus.pending && !isMember;
  if (!waitconfig || isPending || waitconfig.waitAvailable === false || (!atKiosk && !waitconfig.waitable)) {
    throw new CloudError('FAILED_PRECONDITION', 'The waitlist is closed.');
  }
}

const isTextDue = ({ atKiosk, shop }: Door, contact: string) =>
  isApproved(shop) && (atKiosk ? textsAtRegistration(waitSettings(shop.waitconfig)) : contact !== TEST_CONTACT);

async function register(transaction: Transaction, registration: Registration, { now, functionsBase }: Context) {
  const { id, atKiosk, shopkey, shopName, party, deviceZone } = registration;
  const known = await transaction.get(waitingEntryPath(id));
  const last = await transaction.get(lastNumberPath(shopkey));
  // Where the shop has no zone, a guest must not start a new day by naming another one.
  const shop = withZone(registration.shop, atKiosk ? deviceZone : (last?.timeZoneId ?? deviceZone));
  const at = after(toDate(last?.at), now);
  const day = runningDay(shop, at);
  const others = (await transaction.list({ ...entriesOf(shopkey, callingPeriod(shop, at)), limit: mostPartiesAt(shop) }))
    .filter(entry => entry.id !== id)
    .map(({ data }) => data);
  const estimate = (atKiosk ? kioskEstimate : phoneEstimate)(waitSettings(shop.waitconfig), others, at);

  if (known) {
    if (known.shopkey !== shopkey || known.contact !== party.contact) throw denied('This id belongs to another party.');
    // Between the two tries the guest may have gone back and corrected the party.
    if (known.status === 'wait') transaction.update(waitingEntryPath(id), { ...party });
    return { isNew: false, number: known.number, estimate };
  }

  const lastToday = Math.max(last && isWithin(day, toDate(last.at)) ? last.number : 0, lastNumber(registeredIn(day, others)));
  const number = numberAfter(lastToday, others);
  const entry = { ...party, number, shopkey, shopName };
  transaction.set(lastNumberPath(shopkey), { number, at, timeZoneId: shop.timeZoneId });
  transaction.create(waitingEntryPath(id), { ...entry, status: 'wait', cancelby: '', createdate: at });
  if (registration.withText) {
    const webOrigin = webOriginOf({ functionsBase });
    const notice = (atKiosk ? kioskNotice : phoneNotice)(entry, { id, estimate, webOrigin });
    transaction.create(docIn(smsOutboxPath, id), { ...notice, createdDate: serverTime() });
  }
  return { isNew: true, number, estimate };
}

/** A request that was overtaken by a moment is dated after the other, so that times and numbers are in the same order. */
function after(last: Date | undefined, now: Date): Date {
  const overtaken = last && last >= now && last.getTime() - now.getTime() < 60_000;
  return overtaken ? new Date(last.getTime() + 1) : now;
}
