/*
 * Carries a till's message to its shop's terminal once it is found to concern that shop, and books
 * the money that an approved purchase moves. A payment or reversal is checked first, then claimed
 * in a transaction under its ServiceID, then sent, and its answer is stored, so that a repeated
 * message gets the stored answer and not a second charge. The functions for purchases and
 * reversals check at once and hand back a function that sends, which lets the claim stand in
 * between. A purchase is stored as a payout event, which a later refund reads; reversals leave
 * their bookkeeping to refundOnce.
 */
import { docPath, inCents, type PayoutEvent, shopsPath, type Tender, type Written } from '#records';
import { CURRENCY } from '#records/payment';
import { withCard } from '#records/tenders';
import {
  declined,
  formatADYPayResponseData,
  isApproved,
  outcomeOf,
  splitText,
  type Taking,
  type TerminalAnswer,
  type TerminalOutcome,
  type TerminalRequest,
} from '#records/terminal';
import { CloudError, denied, invalid } from '../../../errors';
import { type Input, isId } from '../../../input';
import { uidOf } from '../../access';
import type { Context, Resources } from '../../function';
import { payoutEvent, payoutEventPath } from '../../payouts';
import { RefundRefused } from '../refund-in-turn';
import { whileAsked } from './asked-money';
import { noteMoved } from './moved-money';
import { type Account, refundOnce } from './refunds';

/** A payment or reversal that was passed on, so that it is never passed on twice and its answer outlives the till's connection. */
interface PassedRequest {
  createdDate: Date;
  /**
   * With neither this nor `isLost`, the request is still under way.
   */
  answer?: TerminalAnswer;
  /** There will be no answer. */
  isLost?: boolean;
}

export const requestPath = (shopkey: string, serviceId: string) =>
  docPath<PassedRequest>('server/terminals/shops', shopkey, 'requests', serviceId);

/** Nobody knows whether the money has moved. The till gets the answer as it is, and sends staff to the terminal. */
class NoResult extends CloudError {
  /**
   * The status makes whileAsked keep its note of the question, from which staff are told later;
   * passToTerminal then unwraps the answer for the till.
   */
  constructor(readonly answer: TerminalAnswer) {
    super('UNAVAILABLE', 'The terminal gave no result.');
  }
}

const MOST_DOLLARS = 2_000_000;
/** Far more than stand on any table. */
const MOST_ORDERS = 200;

/** A terminal's transaction id is its own number, a point, and the platform's reference. */
export const pspReferenceOf = (transactionId: string | undefined) => transactionId?.split('.').at(-1)?.replaceAll('/', '') || undefined;

const referenceIn = (outcome: TerminalOutcome | undefined) =>
  isApproved(outcome) ? pspReferenceOf(outcome?.POIData?.POITransactionID?.TransactionID) : undefined;

export async function passToTerminal(account: Account, input: Input, resources: Context): Promise<TerminalAnswer> {
  const message = input.object('SaleToPOIRequest');
  const header = message.object('MessageHeader');
  const category = header.oneOf('MessageCategory', ['Payment', 'Abort', 'Reversal']);
  const body = message.object(`${category}Request`);
  // Falsy unless the shop has such terminals and a store name. `!store` is tested before the
  // comparison below counts, as a missing SaleID would equal a missing name.
  const store = account.terminals?.mode === 'servora' && account.terminals.detail?.storeName;
  const isOwn = (named: Input) => named.values['SaleID'] === store;
  const isPlain = input.hasOnly('SaleToPOIRequest', 'taking') && message.hasOnly('MessageHeader', `${category}Request`);
  if (!store || !isOwn(header) || !isPlain || (await isOthers(header.optionalText('POIID'), account.shopkey, resources)))
    throw denied("This is not for the shop's terminals.");

  // The message goes out whole, hence the test for unknown parts above. `taking` stays behind,
  // being meant for the books here.
  const request = { SaleToPOIRequest: message.values } as unknown as TerminalRequest;
  const pass = () => resources.paymentServer.terminal(request);
  if (category === 'Abort') {
    // An abort names the request it stops, and that one must be the shop's too. It is passed on
    // without a claim, so it may be sent again.
    if (!isOwn(body.object('MessageReference'))) throw denied("This is not for the shop's terminals.");
    return pass();
  }

  const ask = async () => {
    const answer = await pass();
    if (!outcomeOf(answer)?.Response?.Result) throw new NoResult(answer);
    return answer;
  };
  const serviceId = header.id('ServiceID');
  // Both throw here if the message is not allowed, before anything is stored, so a refused message
  // does not use up its ServiceID.
  const run =
    category === 'Payment' ? purchase(account, body, takingIn(input), ask, resources) : reversal(account, serviceId, body, ask, resources);
  const path = requestPath(account.shopkey, serviceId);
  // Reading and claiming must be one step: of two equal messages that arrive together, one finds
  // nothing and goes on, and the other finds the claim.
  const earlier = await resources.documents.transaction(async transaction => {
    const passed = await transaction.get(path);
    if (!passed) transaction.set(path, { createdDate: resources.now });
    return passed;
  });
  if (earlier?.answer) return earlier.answer;
  if (earlier) throw new CloudError('ABORTED', 'The terminal has this request already.');

  // A missing result still counts as an answer and is stored below. After any other error the
  // request is marked lost, so that terminalRequestStatus gives null and a repeat is refused, not
  // sent.
  const answer = await run().catch(async (error: unknown) => {
    if (error instanceof NoResult) return error.answer;
    await resources.documents.set(path, { createdDate: resources.now, isLost: true });
    throw error;
  });
  await resources.documents.set(path, { createdDate: resources.now, answer });
  return answer;
}

/** A shop may have more terminals than the one that its account names. */
async function isOthers(terminal: string | undefined, shopkey: string, { documents }: Resources) {
  if (!terminal) return false;
  const owners = await documents.list({ collection: shopsPath, where: [['EFTPOS.detail.defaultDeviceID', '==', terminal]] });
  // A terminal that no account names is let through, as is one that several accounts name if this
  // shop is among them.
  return owners.length > 0 && owners.every(({ id }) => id !== shopkey);
}

type Pass = () => Promise<TerminalAnswer>;

/**
 * `store` and `tenderOption` must match to their end, while the other two are prefixes:
 * "metadata.billkey" passes, "storeName" does not.
 */
const PURCHASE_KEYS = /^(store$|tenderOption$|metadata\.|applicationInfo\.)/;

/** An older till sends none. */
function takingIn(input: Input): Taking | undefined {
  if (!input.has('taking')) return undefined;
  const taking = input.object('taking');
  const { orders } = taking.values;
  if (!Array.isArray(orders) || orders.length > MOST_ORDERS || !orders.every(isId)) throw invalid('"orders" must be a list of ids.');
  const dollars = (name: string) => (taking.has(name) ? taking.number(name, 0, MOST_DOLLARS) : 0);
  const [overamount, surchargeAmount] = [dollars('overamount'), dollars('surchargeAmount')];
  return { orders, part: taking.optionalText('part', 40), overamount, surchargeAmount };
}

/** The payment as its till would write it down. */
function tenderFor(
  taking: Taking,
  amount: number,
  outcome: TerminalOutcome,
  { cardSurcharge }: Account,
  context: Context,
): Written<Tender> {
  // `extras` holds the overamount and the surcharge, which go to withCard beside the amount.
  const { orders, part, ...extras } = taking;
  const payResponse = formatADYPayResponseData(outcome, { amount, reference: orders.join() });
  const nothing = { item: [], subtotal: 0, total: 0 };
  const { paid = [], adjusttotal: fees } = withCard(nothing, { amount, ...extras, payResponse }, cardSurcharge);
  return { orders, entries: paid, fees, part, takenAt: context.now, till: uidOf(context) ?? '', bill: null };
}

/** Checks the request, and gives what carries it out. */
function purchase(account: Account, body: Input, taking: Taking | undefined, pass: Pass, context: Context): Pass {
  const { shopkey, terminals } = account;
  const { documents, now } = context;
  const amounts = body.object('PaymentTransaction').object('AmountsReq');
  const requested = amounts.number('RequestedAmount', 0.01, MOST_DOLLARS);
  const metadata = new URLSearchParams(body.object('SaleData').text('SaleToAcquirerData', 2000));
  // Joining shows up repeated keys: "store=A&store=B" gives "A,B", which equals neither name. A
  // missing key fails as well.
  const isOnly = (key: string, value: unknown) => metadata.getAll(key).join() === value;
  if (!isOnly('store', terminals?.detail?.storeName) || !isOnly('metadata.shopkey', shopkey))
    throw denied('This payment is for another shop.');
  // With further parts the same message pays money out, or divides it otherwise than the platform has agreed.
  const isPlain =
    body.hasOnly('SaleData', 'PaymentTransaction') &&
    body.object('PaymentTransaction').hasOnly('AmountsReq') &&
    amounts.hasOnly('Currency', 'RequestedAmount') &&
    [...metadata.keys()].every(key => PURCHASE_KEYS.test(key));
  if (!isPlain || amounts.values['Currency'] !== CURRENCY) throw denied('A till can only ask for a plain purchase.');

  return async () => {
    const answer = await whileAsked(pass(), shopkey, { amount: requested, orders: taking?.orders ?? [] }, context);
    const outcome = outcomeOf(answer);
    const pspReference = referenceIn(outcome);
    // Declined, or approved without a reference: the till gets the answer, and nothing is booked.
    if (!outcome || !pspReference) return answer;
    const { AmountsResp, PaymentInstrumentData } = outcome.PaymentResult ?? {};
    const { PaymentBrand, MaskedPan } = PaymentInstrumentData?.CardData ?? {};
    // The whole transaction id, not just the reference in it, is the payment's id. It is there,
    // since `pspReference` was read from it.
    const tender = outcome.POIData!.POITransactionID!.TransactionID;
    const event: PayoutEvent = {
      ...payoutEvent('AUTHORISATION', pspReference, inCents(AmountsResp?.AuthorizedAmount ?? requested), now),
      merchantReference: metadata.get('metadata.billkey') ?? undefined,
      tender,
      paymentMethod: PaymentBrand,
      additionalData: {
        'metadata.eftPay': 'true',
        merchantOrderReference: pspReference,
        issuerCountry: 'AU',
        cardSummary: MaskedPan?.slice(-4),
      },
    };
    await documents.set(payoutEventPath(shopkey, pspReference), event);
    // Without `taking` the orders are unknown, so the payout event is all that gets stored.
    const taken = taking && tenderFor(taking, requested, outcome, account, context);
    if (taken) await noteMoved({ shopkey, tender, taken }, context);
    return answer;
  };
}

/**
 * Takes out the values of the two split references, which are free to differ, so that
 * "&split.item1.reference=ab-1" ends at its "=" and the rest can be compared literally.
 */
const REFERENCES = /(?<=&split\.item[12]\.reference=)[\w-]+/g;

/** Whether the refund is borne by the shop itself, and not by the platform or another shop. */
function isOwnRefund({ terminals }: Account, saleData: Input, cents: number) {
  const account = String(terminals?.detail?.balanceAccID ?? '');
  const text = saleData.text('SaleToAcquirerData', 2000).replace(REFERENCES, '');
  // The text must equal, to the letter, what splitText makes for this amount and this shop's
  // balance account, or for a refund block if the shop has one.
  const allowed = [splitText(cents, { account }), ...(terminals?.refundBlock ? [splitText(cents, { refundBlock: true })] : [])];
  return saleData.hasOnly('SaleToAcquirerData', 'SaleTransactionID') && allowed.includes(text);
}

function reversal(account: Account, name: string, body: Input, pass: Pass, resources: Context): Pass {
  const original = body.object('OriginalPOITransaction');
  const transaction = original.object('POITransactionID');
  const transactionId = transaction.id('TransactionID');
  const payment = pspReferenceOf(transactionId) ?? 'none';
  // Undefined stands for the whole payment, whose size refundOnce takes from the payout event.
  const cents = body.has('ReversedAmount') ? inCents(body.number('ReversedAmount', 0.01, MOST_DOLLARS)) : undefined;
  // With two references, the payment server could give back the other one: a payment at another shop.
  const isPlain =
    body.hasOnly('OriginalPOITransaction', 'ReversalReason', 'ReversedAmount', 'SaleData') &&
    original.hasOnly('POITransactionID') &&
    transaction.hasOnly('TransactionID', 'TimeStamp') &&
    transactionId.split('.').length <= 2;
  // An amount and its split come together or not at all: a partial refund must say who bears it,
  // and a whole one carries neither.
  if (!isPlain || body.has('SaleData') !== body.has('ReversedAmount') || (cents && !isOwnRefund(account, body.object('SaleData'), cents)))
    throw denied("A till can only refund from the shop's own balance.");

  return async () => {
    let answer: TerminalAnswer = {};
    try {
      const refund = { shopkey: account.shopkey, payment, name, cents, tender: transactionId };
      // refundOnce wants just the refund's reference, so the full answer is kept aside for the
      // till. It stays {} if refundOnce ends without sending.
      await refundOnce(refund, resources, async () => referenceIn(outcomeOf((answer = await pass()))));
      return answer;
    } catch (error) {
      // A refusal reaches the till in the form of a terminal's decline. As it is returned and not
      // thrown, passToTerminal stores it, and a repeat with the same ServiceID gets it again.
      if (error instanceof RefundRefused) return { SaleToPOIResponse: { ReversalResponse: declined(error.message) } };
      throw error;
    }
  };
}
