import { inject, Injectable } from '@angular/core';
import { GlobalVarService } from '#app';
import { CloudFunctions, errorCode, FailureLog, serverTime } from '#platform';
import type { Shop } from '#records';
import type { OrderDraft, OrderRefusal, OrderRequest, PlacedOrder } from '#records/sale';
import { asUnchecked, fallbackNumber, OrderWriter, withServerDate, withShortNumber } from './order-writer';
import { refusalIn } from './refusal';

/** Neither is set when the order did not get through, or nobody knows whether it did. */
export interface Sent {
  placed?: PlacedOrder;
  refusal?: OrderRefusal;
}

/** Gets a customer's order that is paid at the counter to the shop: by the function, or else by writing it. */
@Injectable({ providedIn: 'root' })
export class OrderSender {
  private readonly gv = inject(GlobalVarService);
  private readonly functions = inject(CloudFunctions);
  private readonly writer = inject(OrderWriter);
  private readonly failures = inject(FailureLog);

  /** `writeable`: the cart's trial write succeeded. Never fails. */
  async send(request: OrderRequest, { shop, writeable }: { shop: Shop; writeable: boolean }): Promise<Sent> {
    this.reportUndefined(request);
    const { orderdata: built, useshortno, ...more } = request;
    const orderdata = writeable ? built : { ...built, orderinfo: { ...built.orderinfo, ...this.device() } };
    try {
      const directpayment = shop.cart_option?.directpayment ?? null;
      const reply = await this.functions.post<Partial<PlacedOrder> | null>('/newOrderSupport', {
        orderdata,
        useshortno,
        directpayment,
        ...more,
      });
      return reply ? { placed: { id: reply.id ?? request.id, shortno: reply.shortno } } : {};
    } catch (error) {
      const refusal = refusalIn(error);
      // The device may still write what the functions check no more.
      if (refusal && refusal.reason !== 'tooManyTries') return { refusal };

      const own = useshortno ? withShortNumber(orderdata, fallbackNumber(writeable ? 300 : 600)) : orderdata;
      void this.failures.record('errorOrder', withServerDate(own));
      if (needsFunction(own, shop)) return { refusal };
      return outcomeOf(this.writer.createOnce({ ...request, orderdata: asUnchecked(own, { lastMove: request.lastMove }) }), refusal);
    }
  }

  private device() {
    return { client: this.gv.clientinfo ?? null, appver: this.gv.appver ?? null };
  }

  /** The word in an order's texts betrays a value that was missing where they were put together. */
  private reportUndefined({ orderdata, useshortno }: OrderRequest) {
    const string = JSON.stringify({ useshortno, orderdata });
    if (!string.includes('undefined')) return;
    const entry = { createdDate: serverTime(), function: 'openDonePageModal', page: 'cart', data: null, string, error: 'undefined error' };
    void this.failures.record('error', entry);
  }
}

/** Only the function books a driver, and only it knows a table's code. */
const needsFunction = ({ orderinfo, detail }: OrderDraft, shop: Shop) =>
  orderinfo.pickup === 'delivery' || (detail.tableno != null && !!shop.setTableorderPassword);

async function outcomeOf(writing: Promise<PlacedOrder>, refusal?: OrderRefusal): Promise<Sent> {
  try {
    return { placed: await writing };
  } catch (error) {
    console.warn('The order was not written.', error);
    return errorCode(error) === 'permission-denied' ? { refusal: refusal ?? refusalIn(error) } : {};
  }
}
