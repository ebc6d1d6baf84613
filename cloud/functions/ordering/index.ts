import type { Backend } from '../function';
import { emailsendcall } from './emailsendcall';
import { newOrder } from './orders/new-order';
import { newOrderSupport } from './orders/new-order-support';

export const ordering: Backend = {
  functions: { emailsendcall, newOrder, newOrderSupport },
};
