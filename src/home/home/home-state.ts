import type { Doc } from '#platform';
import type { DeliveryJob, NewsPost } from '#records';
import type { OrderCard } from './customer/order-feed';

/** How many orders or deliveries a list starts with, and how many "See more" adds. */
export const PAGE_SIZE = 4;

/** All that the home page knows about one person. The next person starts with a new one, so nothing is left over. */
export class HomeState {
  isBusiness = false;
  isDriver = false;
  /** The background picture has given way to plain black. */
  afterUserTypeChanged = false;
  newslist: Doc<NewsPost>[] = [];
  loading = false;
  loadingmore = false;

  // Customer

  /** Newest first, hidden ones too. */
  orderlist: OrderCard[] = [];
  dpcount_personal = PAGE_SIZE;

  // Business

  /** The staff lock, which holds back some tools from whoever is neither owner nor manager. */
  buttonLock = true;

  // Driver

  /** Newest first. */
  driverdata: DeliveryJob[] = [];
  dpcount_driver = PAGE_SIZE;
  amidriving = false;
  /** How long ago the first delivery was, in words. */
  firstdelivery = '';
  /** Shows the date of the first delivery instead. */
  firstdeliveryToggle = false;
  deliverycount = 0;
}
