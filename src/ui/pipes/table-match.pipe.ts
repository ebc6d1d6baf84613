import { Injectable, Pipe, type PipeTransform } from '@angular/core';
import { type List, valueAt } from './path';

/** The little of an order that the filters look at. */
interface Docket {
  detail?: { state?: number; tableno?: unknown; item?: { canceled?: unknown }[] };
  orderinfo?: { pickup?: string; paydate?: { seconds: number }; orderno?: unknown; paid?: unknown; refundamount?: number };
}

type Wanted = string | number | boolean | readonly (string | number)[] | { seconds: number } | null | undefined;

// Table and order numbers are stored as numbers and as texts.
// oxlint-disable-next-line eqeqeq
const same = (a: unknown, b: unknown) => a == b;

function byState(value: string): (order: Docket) => boolean {
  if (value === '-1') return ({ detail }) => same(detail?.state, -1) || !!detail?.item?.some(line => line.canceled);
  const states = value.split(',');
  return ({ detail }) => states.includes(String(detail?.state));
}

function hasPayStatus(paid: unknown, status: Wanted): boolean {
  if (status === 'app-paid') return paid === 'app-paid';
  return status === (paid ? 'paid' : 'unpaid');
}

function ruleFor(path: string, value: Wanted): (order: Docket) => boolean {
  switch (path) {
    case 'detail.state':
      return byState(String(value as string | number));
    case 'orderinfo.pickup':
      return ({ detail, orderinfo }) => !detail?.tableno && orderinfo?.pickup === value;
    case 'orderinfo.paydate':
      return ({ orderinfo }) => !!orderinfo?.paydate && Math.abs(orderinfo.paydate.seconds - (value as { seconds: number }).seconds) <= 1;
    case 'orderinfo.ordernoArr':
      return ({ orderinfo }) => Array.isArray(value) && value.some(orderno => same(orderno, orderinfo?.orderno));
    case 'paidstatus':
      return ({ orderinfo }) => hasPayStatus(orderinfo?.paid, value);
    case 'orderinfo.refundamount':
      return ({ orderinfo }) => (orderinfo?.refundamount ?? 0) > 0;
    default: {
      const either = path.split(',', 2).map(one => one.split('.', 2));
      return record => either.some(fields => same(valueAt(record, fields), value));
    }
  }
}

/** Picks orders by state, order type, table, pay time, number, payment or refund; any other record by one field. */
@Injectable({ providedIn: 'root' })
@Pipe({ name: 'TableMatchPipe', pure: false })
export class TableMatchPipe implements PipeTransform {
  transform<Element extends object>(list: List<Element>, path: string, value: Wanted): Element[] {
    if (!list || !value || value === 'all') return (list ?? []) as Element[];
    return list.filter(ruleFor(path, value));
  }
}
