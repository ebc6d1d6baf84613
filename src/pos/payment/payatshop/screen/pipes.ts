import { Pipe, type PipeTransform } from '@angular/core';
import type { SubBill } from '#records';
import { holdsPayments } from '#records/bills';

/** The entries whose field is greater than the value; with `exclude`, all the others. */
@Pipe({ name: 'StatePipe' })
export class StatePipe implements PipeTransform {
  transform<Entry>(list: Entry[] | null | undefined, field: keyof Entry, value: number, exclude = false): Entry[] {
    return (list ?? []).filter(entry => Number(entry[field]) > value !== exclude);
  }
}

@Pipe({ name: 'RefundablePipe' })
export class RefundablePipe implements PipeTransform {
  transform(bills: SubBill[] | null | undefined): boolean {
    return holdsPayments(bills ?? []);
  }
}

/** How often the value stands in the list. */
@Pipe({ name: 'MatchCount' })
export class MatchCount implements PipeTransform {
  transform<Value>(list: Value[] | null | undefined, value: Value): number {
    return (list ?? []).filter(entry => entry === value).length;
  }
}
