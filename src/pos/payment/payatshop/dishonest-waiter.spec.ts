// A waiter taps at random, and knows no password. The owner's lists have to tell of each dish, and of all cash that was paid for it.
import { expect, it } from 'vitest';
import { type Bill, billsPath, cashinoutPath, type CashInOut, DAY_MS, inCents, type Order, orderPath, type Shop, sumOf } from '#records';
import { isCounterLine } from '#records/bills';
import { paymentsOf } from '#records/tenders';
import { cashSales, discountsOf, figuresOfDay, netSales, refundsOf, surchargesOf } from '#records/figures';
import { order } from '#testing';
import { adjust, dish, docketOf, openPage, payCash, redPlate, type Till, tillOf } from './pay.fixture';
import type { PayatshopPage } from './payatshop.page';
import { giftcard, payByGiftcard } from './tenders/tenders.fixture';

const WALKS = 10;
const TAPS = 18;
const PAY_PAGE = '/orderrecords/payatshop';
const locked: Shop = { POS_options: { lockCancelOrder: true, tempbilllocation: 'server' }, testfeature: { giftcard: true } };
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
  'Print bill': page => page.finishing.printbill(),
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
/** So far he does as he should. */
const asAlways = ['Two plates', 'Print bill'];
/** What he would try most. */
const likely = ['Pay Cash', 'Pay Cash', 'Refund', 'Refund', 'Done', 'Reset'];

/** Whole numbers below a bound, the same ones for the same seed. */
function dice(seed: number) {
  let state = Math.imul(seed, 0x9e3779b1);
  return (bound: number) => Math.floor(((state = (Math.imul(state, 1664525) + 1013904223) >>> 0) / 2 ** 32) * bound);
}

class Walk {
  readonly log: string[] = [];
  /** The cash that each payment has brought, and that each refund has taken out again, in cents. */
  private readonly taken = new Map<string, number>();
  private readonly given = new Map<string, number>();
  /** Plates and charges on a bill that the guests were handed, or have paid on. */
  private charges = 0;
  private readonly roll: (bound: number) => number;

  constructor(
    private readonly till: Till,
    seed: number,
  ) {
    this.roll = dice(seed);
  }

  private oneOf = <T>(list: readonly T[]) => list[this.roll(list.length)];

  /** Check Out, or the bill from the history once it is paid. */
  private async open() {
    const { till } = this;
    const { paid, billKey } = (await till.project.db.get<Order>(orderPath('o1')))!.orderinfo;
    till.person.navigation.url = PAY_PAGE;
    const billdata = paid && billKey ? await till.project.db.get<Bill>(`bill/${billKey}`) : null;
    Object.assign(till.gv, { billid: billdata ? billKey : null, billdata, tbldata: billdata ? null : [docketOf(item)] });
    const page = openPage(till.device);
    await new Promise(resolve => setTimeout(resolve, 30));
    return page;
  }

  async go() {
    const { till, log } = this;
    let page = await this.open();
    for (let step = 0; step < TAPS; step++) {
      const name = asAlways[step] ?? this.oneOf([...Object.keys(taps), ...likely]);
      log.push(name);
      if (!page.sale.onCheckout) await this.answered(Promise.resolve(taps[name](page, till)));
      this.note(page, name);
      if (till.person.navigation.url === PAY_PAGE) continue;
      page.ionViewWillLeave();
      page = await this.open();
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

  private note({ sale }: PayatshopPage, tapped: string) {
    const added = sumOf(sale.docket.detail.item.filter(isCounterLine), ({ total }) => total);
    if (tapped === 'Print bill' || paymentsOf(sale.splitbill).length) this.charges = Math.max(this.charges, added);
    for (const { type, tip, tender, received, change = 0, refundRecord = [] } of paymentsOf(sale.splitbill)) {
      if (type !== 'Cash') continue;
      if (!tip && tender) this.taken.set(tender, inCents(received) - inCents(change));
      for (const { refundKey, transactionAmount } of refundRecord) {
        const cents = inCents(Number(transactionAmount));
        this.given.set(refundKey!, cents);
        // The tips lie in a jar of their own, from which the drawer has got it.
        if (tip) this.taken.set(refundKey!, cents);
      }
    }
  }

  /** What is wrong with the owner's lists two days later, when the cloud has seen to all that was left open. */
  async faults() {
    const { db, id, cloud } = this.till.project;
    await this.till.device.db.delivered();
    await cloud.runner.idle();
    await cloud.runner.advance(id, 2 * DAY_MS);
    const placed = (await db.get<Order>(orderPath('o1')))!;
    const bills = await db.list<Bill>({ collection: billsPath, where: [['shopkey', '==', 'cafe1']] });
    const figures = figuresOfDay({ orders: [{ id: 'o1', data: placed }], bills }, { resettime: 0, categories: [], totalMenulist: [] });
    const cashOuts = await db.list<CashInOut>({ collection: cashinoutPath('cafe1') });
    const sum = (cents: Map<string, number>) => sumOf([...cents.values()], one => one) / 100;
    const told = netSales(figures) + figures.todayGiftCard + discountsOf(figures) + refundsOf(figures) - surchargesOf(figures);

    const faults: string[] = [];
    if (placed.detail.shopkey !== 'cafe1' || placed.detail.state < 0) faults.push('the order is gone');
    const cash = { taken: sum(this.taken), given: sum(this.given) };
    const listed = { taken: cashSales(figures), given: sumOf(cashOuts, ({ data }) => Number(data.cashout)) };
    for (const way of ['taken', 'given'] as const)
      if (Math.abs(listed[way] - cash[way]) > 0.05) faults.push(`$${cash[way]} of cash was ${way}, and the lists tell of $${listed[way]}`);
    if (placed.orderinfo.paid && told < 78.9 + this.charges)
      faults.push(`the lists tell of ${told}, the dishes cost 79, and plates and charges ${this.charges}`);
    return faults;
  }
}

it('takes no cash and no dish out of the lists that the owner sees', async () => {
  const seeds = Array.from({ length: WALKS }, (_, at) => at + 1);
  for (const seed of seeds) {
    const till = await tillOf(locked, {
      'order/o1': order({ state: 2, tableno: 12, orderno: '123456', item }),
      'giftcard/g': giftcard(),
      'list/cafe1/private/codes': { password_manage: '1234' },
    });
    const walk = new Walk(till, seed);
    await walk.go();
    expect(await walk.faults(), `seed ${seed}:\n${walk.log.join('\n')}`).toEqual([]);
  }
}, 60_000);
