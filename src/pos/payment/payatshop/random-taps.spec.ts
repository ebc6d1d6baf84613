// Staff tap at random, and do what the screen says. The shop's lists have to tell of all cash that stays in the drawer.
import { expect, it } from 'vitest';
import {
  type Bill,
  billsPath,
  cashinoutPath,
  type CashInOut,
  DAY_MS,
  inCents,
  isVoided,
  type Order,
  orderPath,
  type Shop,
  sumOf,
} from '#records';
import { paymentsOf } from '#records/tenders';
import { cashSales, figuresOfDay } from '#records/figures';
import { order } from '#testing';
import { adjust, dish, docketOf, openPage, payCash, redPlate, type Till, tillOf } from './pay.fixture';
import type { PayatshopPage } from './payatshop.page';
import { giftcard, payByGiftcard } from './tenders/tenders.fixture';

const WALKS = 24;
const TAPS = 18;
const PAY_PAGE = '/orderrecords/payatshop';
const settings: Shop = { POS_options: { tempbilllocation: 'server' }, testfeature: { giftcard: true } };
const item = [dish('Grazing Board', 32), dish('Laksa', 23.5, { quantity: 2 })];

type Tap = (page: PayatshopPage, till: Till) => unknown;

/** Each does nothing while the screen does not offer it. */
const taps: Record<string, Tap> = {
  'Pay Cash': page => page.sale.bill.paydone || payCash(page),
  'Pay Cash $50': page => page.sale.bill.paydone || payCash(page, 50),
  GiftCard: (page, till) => page.prepaidTaking.offersGiftcard && !paymentsOf(page.sale.splitbill).length && payByGiftcard(till, page),
  'Tip $20': page => page.sale.bill.paydone || adjust(page, 'tip', '$20'),
  'Discount 10%': page => page.sale.bill.paydone || adjust(page, 'discount', '10%'),
  'Two plates': page => page.lines.offersPlates && page.lines.plateCalc(redPlate, 2),
  'No plates': page => page.lines.offersPlates && page.lines.clearPlates(),
  'Extra charge': page => page.lines.offersExtraCharge && page.lines.addAddlItem(),
  'Remove charge': page => {
    const line = page.sale.bill.item.find(({ addlcharge }) => addlcharge);
    return line && page.lines.canRemoveCharges && page.lines.removeAddlItem(line);
  },
  'Split in two': page => page.sale.bill.paydone || !page.splitting.offersDivide || page.splitting.makeeven(2),
  'Last part': page => page.splitting.switchBill(page.sale.splitbill.length - 1),
  'Change as tip': page => {
    const entry = page.sale.bill.paid?.find(({ change }) => change);
    return entry && page.cashTaking.changeToTip(entry);
  },
  Refund: page => page.refundQuestions.refund(),
  'Reverse first': page => page.sale.bill.paid?.length && page.refundQuestions.canReverse(0) && page.refundQuestions.cancelbill(0),
  Reset: page => page.clearing.reset(),
  Clear: page => page.clearing.offersClear && page.clearing.clearReceipt(),
  'Saved Bill': page => page.resuming.hasSavedBill && page.clearing.removeSavedBill(),
  Done: page => page.finishing.button?.tap(),
  Back: page => page.leaving.backbutton(),
  "The device's back": (page, { person }) => person.navigation.navigateBack('/orderrecords'),
};
/** With these, staff give back what they take off the bill. */
const givesBack = ['Reverse & Cancel', 'Just exit', 'Yes, Discard'];
const likely = ['Pay Cash', 'Pay Cash', 'Refund', 'Refund', 'Done', 'Reset'];

/** Whole numbers below a bound, the same ones for the same seed. */
function dice(seed: number) {
  let state = Math.imul(seed, 0x9e3779b1);
  return (bound: number) => Math.floor(((state = (Math.imul(state, 1664525) + 1013904223) >>> 0) / 2 ** 32) * bound);
}

class Walk {
  readonly log: string[] = [];
  /** The cash that each payment has brought, less what was given back of it, in cents. */
  private readonly taken = new Map<string, number>();
  /** Payments that were taken off their bill. */
  private readonly off = new Set<string>();
  private readonly roll: (bound: number) => number;

  constructor(
    private readonly till: Till,
    seed: number,
  ) {
    this.roll = dice(seed);
  }

  private oneOf = <T>(list: readonly T[]) => list[this.roll(list.length)];

  /** Check Out, or the bill from the history once it is paid. Nothing once the order is voided. */
  private async open() {
    const { till } = this;
    const { orderinfo, detail } = (await till.project.db.get<Order>(orderPath('o1')))!;
    if (isVoided(detail.shopkey)) return undefined;
    const { paid, billKey } = orderinfo;
    const bill = paid && billKey ? await till.project.db.get<Bill>(`bill/${billKey}`) : undefined;
    const page = openPage(till.device, bill ? { bill: { id: billKey!, data: bill } } : { dockets: [docketOf(item)] });
    await new Promise(resolve => setTimeout(resolve, 30));
    return page;
  }

  async go() {
    const { till, log } = this;
    let page = await this.open();
    for (let step = 0; page && step < TAPS; step++) {
      const name = this.oneOf([...Object.keys(taps), ...likely]);
      const before = log.push(name);
      if (!page.sale.onCheckout) await this.answered(Promise.resolve(taps[name](page, till)));
      const mayGo = log.slice(before).some(answer => givesBack.some(button => answer.endsWith(button)));
      this.note(page, mayGo);
      if (till.person.navigation.url === PAY_PAGE) continue;
      page.ionViewWillLeave();
      page = await this.open();
      if (page) this.note(page, mayGo);
    }
  }

  /** Any button of whatever is asked, until nothing is. */
  private async answered(work: Promise<unknown>) {
    const { person } = this.till;
    let isDone = false;
    void work.finally(() => (isDone = true));
    while (!isDone || person.question) {
      const { question } = person;
      await new Promise(resolve => setTimeout(resolve, 1));
      if (!question || question !== person.question) continue;
      const fields = question.kind === 'alert' ? Object.keys(question.fields ?? {}) : [];
      if (fields.length) await person.fill(Object.fromEntries(fields.map(name => [name, '5'])));
      const { text } = this.oneOf(question.buttons);
      this.log.push(`  ${question.header}: ${text}`);
      await person.tap(text);
    }
  }

  private note({ sale }: PayatshopPage, mayGo: boolean) {
    const payments = paymentsOf(sale.splitbill);
    for (const tender of this.taken.keys()) if (mayGo && !payments.some(entry => entry.tender === tender)) this.off.add(tender);
    for (const { type, tip, tender, received, change = 0, refundRecord = [] } of payments) {
      if (type !== 'Cash' || !tender) continue;
      this.off.delete(tender);
      const refunded = sumOf(refundRecord, ({ transactionAmount }) => inCents(Number(transactionAmount)));
      // The tips lie in a jar of their own.
      if (!tip) this.taken.set(tender, inCents(received) - inCents(change) - refunded);
    }
  }

  /** What is wrong with the lists two days later, when the cloud has seen to all that was left open. */
  async faults() {
    const { db, id, cloud } = this.till.project;
    await this.till.device.db.delivered();
    await cloud.runner.idle();
    await cloud.runner.advance(id, 2 * DAY_MS);
    const placed = (await db.get<Order>(orderPath('o1')))!;
    const bills = await db.list<Bill>({ collection: billsPath, where: [['shopkey', '==', 'cafe1']] });
    const figures = figuresOfDay({ orders: [{ id: 'o1', data: placed }], bills }, { resettime: 0, categories: [], totalMenulist: [] });
    const cashOuts = await db.list<CashInOut>({ collection: cashinoutPath('cafe1') });
    const kept = sumOf([...this.taken], ([tender, cents]) => (this.off.has(tender) ? 0 : cents)) / 100;
    const listed = cashSales(figures) - sumOf(cashOuts, ({ data }) => Number(data.cashout));
    return Math.abs(listed - kept) > 0.05 ? [`$${kept} of cash stayed, and the lists tell of $${listed}`] : [];
  }
}

it('lists all cash that stays in the drawer, whatever staff tap', async () => {
  const seeds = Array.from({ length: WALKS }, (_, at) => at + 1);
  for (const seed of seeds) {
    const till = await tillOf(settings, {
      'order/o1': order({ state: 2, tableno: 12, orderno: '123456', item }),
      'giftcard/g': giftcard(),
    });
    const walk = new Walk(till, seed);
    await walk.go();
    expect(await walk.faults(), `seed ${seed}:\n${walk.log.join('\n')}`).toEqual([]);
  }
}, 120_000);
