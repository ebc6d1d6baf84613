import { inject } from '@angular/core';
import { NewOrderPrints } from '#app/auto-confirm';
import { PushSender } from '#app/push';
import { CloudFunctions, serverTime } from '#platform';
import type { Docket } from '#pos/orders';
import { type Order, OrderState, servedAs } from '#records';
import { isMarketplaceOrder, kitchenWaysOf } from '#records/confirm';
import { lineIdsOf, withLineIds } from '#records/line-changes';
import { tellFailure } from '#ui';
import { preparingtimeModal } from '../../dialogs';
import { BoardPart } from '../board-part';
import { insist } from '../cancelling/insist';
import type { BoardDay } from '../feed/board-day';
import type { DocketCards } from '../list/docket-cards';
import { CardCharges } from './card-charges';
import * as rules from './move-rules';
import { confirmedAsDoneNotice, confirmedNotice, delayNotice, type OrderNotice, preparedNotice } from './notices';
import { type Moved, storeMove } from './store-move';

const BLINK_AFTER_MS = 500;

const BLINK_MS = 2150;

const UNTOLD = {
  '/uberAcceptOrder': 'is accepted here, but Uber may cancel it. Try again, or accept it with Uber directly.',
  '/uberReadyOrder': 'is ready, but its driver does not know. Try again, or tell Uber directly.',
};

/** The buttons by which staff move an order from new to done. */
export class OrderMoves extends BoardPart {
  private readonly cardCharges = inject(CardCharges);
  private readonly pushSender = inject(PushSender);
  private readonly newOrderPrints = inject(NewOrderPrints);
  private readonly affunction = inject(CloudFunctions);

  /** The state whose tab has just received an order. */
  blinkingTab: number | null = null;

  constructor(
    private readonly day: BoardDay,
    private readonly cards: DocketCards,
  ) {
    super();
  }

  delay(order: Docket) {
    return this.enterPreparingTime(order, 'delay');
  }

  payconfirm(order: Docket) {
    return this.cardCharges.payconfirm(order);
  }

  sendNoti(sound: string, title: string, body: string, uid: string | null | undefined) {
    return this.pushSender.sendNoti(sound, title, body, uid);
  }

  async instantConfirm(order: Docket, time?: rules.PreparingTime | 'done') {
    if (time === 'done') return this.confirmAsDone(order);
    const { user, skipStatusCategory } = this.gv;
    const by = { uid: user?.uid ?? null, name: user?.name ?? null };
    this.take(order, time);
    const moved = await this.move(order, rules.confirming({ by, cooktime: time ?? null, time: serverTime(), skipStatusCategory }));
    if (!moved) return;
    void this.newOrderPrints.printJoined(order.orderkey, order, moved.order);
    this.blink(OrderState.preparing);
    this.notify(order, confirmedNotice(time));
  }

  async instantConfirm_done(order: Docket) {
    const ask = () => this.messages.confirm({ message: 'Are you sure you want to complete this order immediately?', ok: 'Done' });
    if (await this.screen.ask('confirm as done', ask)) await this.instantConfirm(order, 'done');
  }

  private async confirmAsDone(order: Docket) {
    const cooktime = rules.AT_ONCE.confirmedAsDone;
    this.take(order, cooktime);
    const finishing = rules.finishingAtOnce(this.gv.autoRemovePaidDocketWhenDone, cooktime, serverTime());
    if (await this.finish(order, finishing)) this.notify(order, confirmedAsDoneNotice);
  }

  async instantDone(order: Docket) {
    await this.finish(order, rules.finishingAtOnce(this.gv.autoRemovePaidDocketWhenDone, rules.AT_ONCE.completed, serverTime()));
  }

  async enterPreparingTime(order: Docket, type: 'delay') {
    const { data } = await this.dialogs.open(this.screen.heldInView, preparingtimeModal, { type });
    if (!data) return;
    if ('setdone' in data) await this.instantDone(order);
    else if (await this.move(order, rules.delaying(this.day.newest(order), data.time), 'delaying'))
      this.notify(order, delayNotice(data.time));
  }

  async cookdone(order: Docket) {
    void this.tellMarketplace(order, '/uberReadyOrder');
    const skipsReady = this.gv.autoorderconfirm === '0' && this.shop.POS_options?.exceptTakeawayDone;
    if (!(await (skipsReady ? this.readytopickup(order) : this.move(order, rules.preparing)))) return;
    if (!skipsReady) this.blink(OrderState.ready);
    this.notify(order, preparedNotice(servedAs(order)));
  }

  readytopickup(order: Docket) {
    return this.finish(order, rules.finishing(this.gv.autoRemovePaidDocketWhenDone));
  }

  /** Marks the selected lines, wherever they stand in the order by now. */
  async checkedItemstateChange(order: Docket, _state: 'served') {
    const ids = lineIdsOf(order.detail.item, line => line.checked);
    const positionsIn = ({ detail }: Order) =>
      withLineIds(detail.item).flatMap(({ lineId }, position) => (ids.includes(lineId) ? [position] : []));
    const moved = await this.move(order, rules.servingLines(positionsIn, kitchenWaysOf(this.shop.shopdata ?? {})));
    if (!moved) return;
    this.cards.clearCheckItem(order);
    if (rules.servesLastLine(moved.order, moved.fields)) await this.autoChangeOrderState(order, 'done');
  }

  async autoChangeOrderState(order: Docket, _state: 'done') {
    const ask = () =>
      this.messages.confirm({
        header: 'Order State Change',
        message: 'All menus have been served, \nMake this order complete?',
        cancel: 'Close',
        ok: 'Make Done',
      });
    // Here a paid order frees its table even in a shop that otherwise keeps it there.
    if (await this.screen.ask('make done', ask)) await this.finish(order, rules.finishing(true));
  }

  async statechange(uid: string, title: string, body: string) {
    if (uid === this.gv.user?.uid) return;
    await this.affunction
      .get('/stateChange', { uid, title, body }, { relay: true })
      .catch(error => console.warn('The notice was not sent.', error));
  }

  /** What goes with taking an order. Each happens once, however many devices take it. */
  private take(order: Docket, cooktime: rules.PreparingTime | undefined) {
    void this.tellMarketplace(order, '/uberAcceptOrder');
    void this.payconfirm(order);
    const detail = { ...order.detail, cooktime: cooktime ?? order.detail.cooktime };
    this.newOrderPrints.printConfirmed(this.shop.shopkey, order.orderkey, { ...order, detail });
  }

  private async finish(docket: Docket, finishing: rules.Move) {
    // Staff should hear of a refused card before the guest has left.
    void this.payconfirm(this.day.newest(docket));
    const moved = await this.move(docket, finishing);
    if (!moved) return false;
    this.blink(OrderState.done);
    return true;
  }

  /** Nothing unless this very tap has moved the order. A second tap of a kind while the first is under way does not count. */
  private async move(docket: Docket, rule: rules.Move, kind: 'moving' | 'delaying' = 'moving'): Promise<Required<Moved> | undefined> {
    const tap = `${kind} ${docket.orderkey} from ${docket.detail.state}`;
    if (this.screen.held.has(tap)) return undefined;
    this.screen.held.open(tap, () => () => undefined);
    try {
      const { order, fields } = await storeMove(this.db, this.day.newest(docket), rule);
      if (order && fields) return { order, fields };
      if (!order || order.detail.state === OrderState.cancelled) this.screen.presentToast('This order has been cancelled.');
    } catch (error) {
      tellFailure(this.messages, 'The order was not changed.', error);
    } finally {
      this.screen.held.release(tap);
    }
    return undefined;
  }

  private blink(state: OrderState) {
    this.screen.held.after('blink', BLINK_AFTER_MS, () => {
      this.blinkingTab = state;
      this.screen.held.after('end of blink', BLINK_MS, () => (this.blinkingTab = null));
    });
  }

  private notify({ orderinfo, detail, deliverydata }: Docket, { customer, driver }: OrderNotice) {
    if (!orderinfo.uid) return;
    const title = detail.shopname ?? '';
    void this.statechange(orderinfo.uid, title, customer);
    if (driver && orderinfo.pickup === 'delivery' && deliverydata?.uid)
      void this.statechange(deliverydata.uid, title, driver(`Order ＃${orderinfo.orderno}`));
  }

  private async tellMarketplace(docket: Docket, path: keyof typeof UNTOLD) {
    if (!isMarketplaceOrder(docket)) return;
    const { orderkey, orderinfo, detail, itemstate } = docket;
    const tell = () => this.affunction.post(path, { orderkey, orderinfo, detail, itemstate });
    const message = `Order #${orderinfo.orderno} ${UNTOLD[path]}`;
    await tell().catch(() => insist(this.db, this.messages, tell, { header: 'Uber was not told', message }));
  }
}
