import { buildOrder, type OrderDraft, orderNumber, type OrderRequest, type Sale } from '#records/sale';
import { deviceZone } from '#records';
import { orderNote } from '../checkout/order-note';
import type { CartForm } from './cart-form';

/** The order that the form describes now. */
export function initorderdata(cart: CartForm, sale: Sale, now = new Date()): OrderDraft {
  const { gv } = cart;
  const nameless = cart.email || (cart.pickup === 'pickup' ? 'Takeaway Guest' : 'Table Order');
  return buildOrder(sale, {
    orderno: orderNumber(now),
    name: cart.name?.trim() || (gv.user ? gv.user.name || nameless : null),
    contact: cart.contact?.trim() || gv.user?.contact || cart.guestCustomerInfo,
    uid: gv.user?.uid,
    comment: noteOf(cart),
    pax: cart.pax,
    isStaff: cart.isStaff,
    tableName: gv.directorderTableName,
    tableType: cart.tableType,
  });
}

export const noteOf = ({ gv, comment, customMemo, scheduleOrderTime }: CartForm) =>
  orderNote({ pickupTime: scheduleOrderTime, customMemo, tag: gv.cartcustom?.tag, comment });

export function requestOf(cart: CartForm, orderdata: OrderDraft, id: string): OrderRequest {
  return {
    orderdata,
    useshortno: cart.useshortno,
    id,
    tblpwd: cart.tblpwd || undefined,
    delivery: destinationOf(cart),
    timeZone: deviceZone(),
  };
}

/** Where a delivery goes: the customer's saved place, if it is known on the map. */
export function destinationOf({ gv, pickup, comment }: CartForm): OrderRequest['delivery'] {
  const { address, lat, lng, position } = gv.locsetting;
  const [latitude, longitude] = [lat ?? position?.geopoint.latitude, lng ?? position?.geopoint.longitude];
  if (pickup !== 'delivery' || !address || latitude == null || longitude == null) return undefined;
  return { address, latitude, longitude, ordernote: comment };
}
