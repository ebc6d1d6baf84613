import { inject } from '@angular/core';
import { OrderDestination } from '#app';
import { Database, type StorageKey, TabStorage } from '#platform';
import { docIn, isSameTable, LONGEST_VISIT_MS, type TableArrival, type TableMove, tableMovesPath, tableNumber, toDate } from '#records';
import type { ShopState } from '../shop/shop-state';

/** For a phone that loads the page anew while its guest chooses. */
const SCANNED: StorageKey<TableArrival> = { name: 'scannedTable' };

/** Guests who have not ordered yet go where staff move their party. Whoever scans the code of the table that it has left is another. */
export class PartyMoves {
  private readonly db = inject(Database);
  private readonly tab = inject(TabStorage);
  private readonly destination = inject(OrderDestination);

  constructor(
    private readonly shop: ShopState,
    private readonly moveOn: (table: number) => Promise<void>,
  ) {}

  start() {
    const { key, scannedQR, held } = this.shop;
    const table = tableNumber(scannedQR);
    if (table === null) return;
    held.open('party moves', () =>
      this.db.watchDoc(docIn(tableMovesPath(key), table), {
        // What the phone remembers of an earlier visit would make an old move look new. And the page may be on its way to another table.
        next: (move, { fromCache }) => {
          if (!fromCache && this.shop.scannedQR === scannedQR) void this.take(move);
        },
        error: error => console.warn('The table is not followed when staff move it.', error),
      }),
    );
  }

  private async take(move: TableMove | undefined) {
    const { key: shopkey, scannedQR: table, gv, held } = this.shop;
    const time = Date.now();
    const lastMove = toDate(move?.movedDate)?.getTime() ?? 0;
    const isThisVisit = (known?: TableArrival | null) => known?.shopkey === shopkey && Math.abs(time - known.time) < LONGEST_VISIT_MS;
    const scanned = await held.latest('arrival', this.tab.get(SCANNED));
    const arrival = [gv.arrival, scanned].find(isThisVisit);
    if (move && arrival && isTheirs(move, lastMove, arrival)) {
      this.destination.change({ arrival: { shopkey, table: String(move.to), lastMove, time, isMoved: true } });
      return this.moveOn(move.to);
    }
    const isKnown = arrival && isSameTable(arrival.table, table);
    const present = isKnown ? arrival : { shopkey, table, lastMove, time };
    this.destination.change({ arrival: present });
    if (!isKnown) this.tab.save(SCANNED, present);
  }

  stop() {
    this.shop.held.release('party moves', 'arrival');
  }
}

/** A merge ends with the move. The code of a merged table then leads back there, maybe after the phone has moved on. */
const isTheirs = ({ from, to, undoes }: TableMove, movedAt: number, { table, lastMove, isMoved }: TableArrival) =>
  isSameTable(table, from)
    ? movedAt > lastMove && (!undoes || Number(toDate(undoes)) === lastMove)
    : !!isMoved && isSameTable(table, to) && movedAt <= lastMove;
