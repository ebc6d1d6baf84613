import type { Docket, DocketMarks } from '#pos/orders';
import { type OrderLine, OrderState } from '#records';
import { lineIdsOf, withLineIds } from '#records/line-changes';

interface Entry {
  /** As the feed delivered it, and with what staff have done to its card. */
  plain: Docket;
  shown: Docket;
  marks?: DocketMarks;
  /** The ids of the selected lines. */
  checked?: string[];
}

/** The day's dockets with what staff have opened, typed and ticked on them. That outlasts every change of the order. */
export class MarkedDockets {
  /** The shop and the day that they belong to. */
  subject = '';
  private entries = new Map<string, Entry>();

  get(orderkey: string): Docket | undefined {
    return this.entries.get(orderkey)?.shown;
  }

  newestFirst(): Docket[] {
    return Array.from(this.entries.values(), entry => entry.shown).reverse();
  }

  /** Takes the feed's dockets, oldest first, and answers which are new here and which have gone. A delivery is new once it has its driver. */
  take(dockets: readonly Docket[]) {
    const before = this.entries;
    const added: Docket[] = [];
    this.entries = new Map();
    for (const plain of dockets) {
      const last = before.get(plain.orderkey);
      before.delete(plain.orderkey);
      const hasDriverNow = last?.plain.detail.state === OrderState.awaitingDriver && plain.detail.state === OrderState.new;
      if (!last || hasDriverNow) added.push(plain);
      this.entries.set(plain.orderkey, last?.plain === plain ? last : entryOf({ ...last, plain }));
    }
    return { added, removed: Array.from(before.values(), entry => entry.plain) };
  }

  mark(orderkey: string, marks: DocketMarks) {
    const entry = this.entries.get(orderkey);
    if (entry) this.entries.set(orderkey, entryOf({ ...entry, marks: { ...entry.marks, ...marks } }));
  }

  check(orderkey: string, isChecked: (line: OrderLine, position: number) => unknown) {
    const entry = this.entries.get(orderkey);
    if (!entry) return;
    const lines = entry.shown.detail.item.map((line, position) => ({ ...line, checked: !!isChecked(line, position) }));
    this.entries.set(orderkey, entryOf({ ...entry, checked: lineIdsOf(lines, line => line.checked) }));
  }
}

function entryOf({ plain, marks, checked }: Omit<Entry, 'shown'>): Entry {
  // Older orders have a cart's selection stored with them.
  const hasStaleTicks = !!plain.detail.checkedcount || plain.detail.item.some(line => line.checked);
  const detail = checked?.length || hasStaleTicks ? withSelection(plain.detail, checked ?? []) : plain.detail;
  return { plain, marks, checked, shown: marks || detail !== plain.detail ? { ...plain, ...marks, detail } : plain };
}

/** A line stays selected wherever it moves, until it is cancelled or its order leaves the board. */
function withSelection(detail: Docket['detail'], checked: string[]): Docket['detail'] {
  const ids = withLineIds(detail.item).map(line => line.lineId);
  const item = detail.item.map((line, at) => ({ ...line, checked: !line.canceled && !detail.processdone && checked.includes(ids[at]) }));
  return { ...detail, item, checkedcount: item.filter(line => line.checked).length };
}
