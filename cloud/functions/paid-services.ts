// The border to the services outside that the platform pays for by the question. What functions ask there is counted here,
// for each network address and day, so that no function can forget it. Triggers and jobs have no caller, and are not counted.
import type { PaymentResult } from '#records/payment';
import { isOverLimit } from '../errors';
import { payerOf } from './access';
import { type Allowance, type Context, type Limits, ONCE_A_DAY, trySpend } from './function';

/** Cents. The fee for a charge below it is more than the platform earns by it, and staff can set such prices. */
const WORTH_ITS_FEE = 100;

/** Of one address, which may be a café's with its tills and hundreds of guests. */
const IN_A_DAY = {
  /**
   * Questions to the bank that brought no money worth the fee. Apart from each other: a guest's script that announces cards, or begins deposits
   * at one shop after another, must not keep everybody else on a café's Wi-Fi from paying for their orders.
   */
  cards: 500,
  announcedCards: 500,
  deposits: 500,
  /** Charges that are not worth their fee, paid or not. */
  smallCharges: 200,
  /** Apart from the cards: whoever has bad ones refused must not keep the staff from refunding. */
  refunds: 500,
  maps: 3000,
  textAi: 500,
  speech: 200,
  /** A shop's tills send a thousand invoices, and its guests' payments as many. */
  mail: 2000,
};

const keyOf = (what: keyof typeof IN_A_DAY, address: string) => `paid services/${what}/${address}`;

export const allowanceOf = (what: keyof typeof IN_A_DAY): Allowance => ({
  times: IN_A_DAY[what],
  minutes: 24 * 60,
  thenHourly: Math.ceil(IN_A_DAY[what] / 24),
});

export function withCountedServices(context: Context): Context {
  const { address, limits, cards, deposits } = context;
  let payer: Promise<string> | undefined;
  const countedKey = async (what: keyof typeof IN_A_DAY) =>
    keyOf(what, what === 'cards' || what === 'deposits' ? await (payer ??= payerOf(context)) : address);
  const count = async (what: keyof typeof IN_A_DAY) => limits.spend(await countedKey(what), allowanceOf(what));

  async function countCharge(cents: number, what: 'cards' | 'deposits') {
    if (cents < WORTH_ITS_FEE) await count('smallCharges');
    await count(what);
  }

  /**
   * Gives back what was counted for the question, if it has brought money or no answer: while the bank is away, the phone of each customer
   * who has paid asks again every few seconds.
   */
  async function paying<Answer extends { status: string; result?: PaymentResult }>(what: 'cards' | 'deposits', ask: () => Promise<Answer>) {
    // The money has moved, so it must be booked whatever becomes of the count.
    const giveBack = () =>
      countedKey(what)
        .then(key => limits.giveBack(key))
        .catch(() => undefined);
    const answer = await ask().catch(async (error: unknown) => {
      await giveBack();
      throw error;
    });
    if (answer.status === 'authorised' || answer.result?.resultCode === 'Error') await giveBack();
    return answer;
  }

  /** Money that goes back was not worth its fee. It does so however much is counted. */
  async function release(what: 'cards' | 'deposits', pspReference: string) {
    await count(what).catch(() => undefined);
    return context[what].release(pspReference);
  }

  /** Counts whatever the service is asked. */
  const counted = <Name extends 'maps' | 'textAi' | 'speech' | 'mail'>(name: Name): Context[Name] =>
    new Proxy(context[name], {
      get:
        (service, method) =>
        async (...question: unknown[]) => {
          await count(name);
          return (Reflect.get(service, method) as (...question: unknown[]) => unknown).apply(service, question);
        },
    });

  return {
    ...context,
    maps: counted('maps'),
    textAi: counted('textAi'),
    speech: counted('speech'),
    mail: counted('mail'),
    cards: {
      readCard: method => cards.readCard(method),
      // It is charged later, by the shop or a job: see `giveBackAnnounced`.
      readSource: source => count('announcedCards').then(() => cards.readSource(source)),
      charge: payment => countCharge(payment.cents, 'cards').then(() => paying('cards', () => cards.charge(payment))),
      async endChallenge(attempt, details) {
        // The charge was counted, and its end is part of that. Sent again, the end counts by itself, so that no repetition gains.
        if (!(await trySpend(limits, `paid services/ended/${attempt}`, ONCE_A_DAY))) await count('cards');
        return paying('cards', () => cards.endChallenge(attempt, details));
      },
      release: pspReference => release('cards', pspReference),
      refund: refund => count('refunds').then(() => cards.refund(refund)),
    },
    deposits: {
      charge: payment => countCharge(payment.cents, 'deposits').then(() => paying('deposits', () => deposits.charge(payment))),
      // The gateway tells of its end, so nobody at this address does.
      prepare: payment => countCharge(payment.cents, 'deposits').then(() => deposits.prepare(payment)),
      readPayment: event => deposits.readPayment(event),
      release: pspReference => release('deposits', pspReference),
    },
  };
}

/** For a card that was read at this address, and has paid when the shop took the order. */
export async function giveBackAnnounced(cents: number, address: string, limits: Limits) {
  if (cents >= WORTH_ITS_FEE) await limits.giveBack(keyOf('announcedCards', address));
}

/** For a payment that is noted before the bank is asked: when nobody was asked, a job must not find the note and ask after all. */
export const unlessAsked =
  (callOff: () => Promise<unknown>) =>
  async (error: unknown): Promise<never> => {
    if (isOverLimit(error)) await callOff();
    throw error;
  };
