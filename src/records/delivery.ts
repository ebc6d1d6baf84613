import type { OrderLine } from './cart';
import type { PaidMark, StoredTip } from './order';
import { collectionPath, docIn } from './paths';
import { roundToCent } from './money';
import type { GeoPosition } from './position';
import type { Stamp } from './stamp';

export const DeliveryStatus = {
  open: 9,
  accepted: 1,
  waitingForFood: 2,
  atShop: 3,
  pickedUp: 4,
  onTheWay: 5,
  arriving: 6,
  delivered: 0,
  cancelled: -1,
} as const;
export type DeliveryStatus = (typeof DeliveryStatus)[keyof typeof DeliveryStatus];

/** `delivery/{id}`: the driver's side of a delivery order. */
export interface DeliveryJob {
  shop?: { shopkey: string; name?: string; contact?: string; address?: string; /** A note for the driver. */ todriver?: string };
  customer?: { uid?: string | null; name?: string | null; contact?: string | null; address?: string | null };
  /** Drivers find jobs by this field alone. */
  customer_position: GeoPosition | null;
  shop_position: GeoPosition | null;
  order: { orderkey: string; orderno: string; menus: OrderLine[]; ordernote?: string | null; deliveryfee: number };
  /** The order's mark when the job was made. A job that the shop has made itself has none. */
  paid?: PaidMark | null;
  status: DeliveryStatus;
  createdDate: Stamp;
  /** The driver who has the job. */
  delivery?: DriverAssignment | null;
  /** How often each driver has accepted it. */
  takenBy?: Record<string, number>;
  /** The shop has been told that its driver does not report. */
  isMissed?: boolean;
  /** When the driver expects to reach the customer. */
  estimatetime?: Stamp;
  sentWaitingNoti?: Stamp;
  sentArrivingNoti?: Stamp;
  driverreviewkey?: string;
  reviews?: { driverRating: number | 'removed'; driverReview?: string };
  drivertip?: StoredTip;
}

export const deliveriesPath = collectionPath<DeliveryJob>('delivery');
export const deliveryPath = (id: string) => docIn(deliveriesPath, id);

export interface DriverAssignment {
  uid: string;
  name: string;
  contact: string;
  /** From shop to customer, as the map service words them; "-" without a route. */
  duration: string;
  distance: string;
  earning: number;
}

const BASE_FEE = 5.3;
const DOLLARS_A_KM = 0.7;

/** What a driver gets for the way from the shop to the customer, counted in tenths of a km; a short one in metres. */
export function feeFor(metres: number, mostKm = Infinity) {
  const km = Math.min(metres < 1000 ? metres / 1000 : Math.round(metres / 100) / 10, mostKm);
  return roundToCent(BASE_FEE + DOLLARS_A_KM * km);
}

/** What the driver gets for delivering it, whatever its customer has paid or got back. */
export const earningOf = ({ delivery }: Pick<DeliveryJob, 'delivery'>) => delivery?.earning ?? 0;

/** `driver/{uid}` */
export interface DriverRecord {
  /** On duty. */
  ondrive: boolean;
  position?: GeoPosition;
  lastupdate?: Stamp;
}

export const driversPath = collectionPath<DriverRecord>('driver');
export const driverPath = (uid: string) => docIn(driversPath, uid);
