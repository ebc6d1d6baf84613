/*
 * Follows the calls that guests make at their tables and the shop's open buffets, and marks both
 * on the floor. follow opens what the settings ask for and is not yet held; the answers are kept
 * here and passed to the floor as marks by table. An answer about calls also runs the callback
 * given to the constructor, and rings the alarm if a call has just been made.
 */
import { inject } from '@angular/core';
import { type Doc, keepWatching, keepWatchingAll } from '#platform';
import { Connection } from '#pos/orders';
import { DOCUMENT_ID, flexGroupsPath, hasBuffet, isEqual, type Query, type TableCall, tableCallsPath, tableNumber } from '#records';
import { hasLayout } from '#records/layout';
import type { BoardAlarm } from '../alerts/alarm';
import { BoardPart } from '../board-part';
import type { Floor } from '../floor/floor';

/** So many documents a query can name. */
const MOST_IDS = 30;

/** What guests ask for at their tables, and where a buffet is open. A document's id is the table's number. */
export class TableCalls extends BoardPart {
  private readonly connection = inject(Connection);

  tablecalls: Doc<TableCall>[] = [];
  /** Those whose calls are followed. */
  calledTables: string[] = [];
  flexGroups: Doc<{ open?: boolean }>[] = [];

  constructor(
    private readonly alarm: BoardAlarm,
    private readonly floor: Floor,
    private readonly changed: () => void,
  ) {
    super();
  }

  /** Goes by the shop's settings. What is followed already goes on. */
  follow({ anew = false } = {}) {
    // Both followers skip what is held, so a fresh start has to release first. The note clears an
    // earlier outage of the buffets, which nothing else would do if the settings no longer ask for
    // them.
    if (anew) {
      this.screen.held.release('buffets', 'table calls');
      this.connection.note('buffets', true);
    }
    const { useFlexGroupCat, testfeature } = this.shop.shopdata ?? {};
    if ((useFlexGroupCat || testfeature?.flexgroupcat) && !this.screen.held.has('buffets')) this.followBuffets();
    this.followCalls();
  }

  private followBuffets() {
    this.screen.held.open('buffets', () =>
      keepWatching(
        this.db,
        { collection: flexGroupsPath(this.shop.shopkey) },
        {
          next: ({ docs }) => {
            this.flexGroups = docs;
            // Whether a buffet is open is worked out with the time at which the answer arrives,
            // and again with each further answer.
            this.floor.markCells(
              'buffets',
              docs.map(({ id, data }) => [id, { flexgroupcat: hasBuffet(data, new Date()) }]),
            );
          },
          live: isLive => this.connection.note('buffets', isLive),
        },
      ),
    );
  }

  /** Only those of the layout's tables, as anybody can write a call. Without a layout, the latest have to do. */
  private followCalls() {
    // No layout gives an empty list, which leads to the query for the latest calls below.
    const layout = hasLayout(this.shop.shopdata ?? {}) ? this.floor.savedGridTables : [];
    const tables = layout.flatMap(({ tblno }) => tableNumber(tblno) ?? []).map(String);
    // An unchanged list of tables keeps its listener. The check on the name is needed too, since
    // calledTables outlasts a release.
    if (this.screen.held.has('table calls') && isEqual(tables, this.calledTables)) return;
    this.calledTables = tables;
    const collection = tableCallsPath(this.shop.shopkey);
    // 31 tables make two parts, one of 30 and one of a single id, and keepWatchingAll gets one
    // query for each.
    const parts = Array.from({ length: Math.ceil(tables.length / MOST_IDS) }, (_, at) => tables.slice(at * MOST_IDS, (at + 1) * MOST_IDS));
    const queries: Query<TableCall>[] = parts.length
      ? parts.map(ids => ({ collection, where: [[DOCUMENT_ID, 'in', ids]] }))
      : [{ collection, orderBy: [['createdDate', 'desc']], limit: 100 }];
    this.screen.held.open('table calls', () =>
      keepWatchingAll(this.db, queries, {
        next: calls => this.takeCalls(calls),
        live: isLive => this.connection.note('table calls', isLive),
      }),
    );
  }

  private takeCalls(calls: Doc<TableCall>[]) {
    // Holds each call against the previous answer, which is why tablecalls is replaced only
    // afterwards. A request for the bill at a table that has already called for service is new as
    // well, since the two flags are compared separately.
    const hasNew = calls.some(({ id, data }) => {
      const before = this.tablecalls.find(call => call.id === id)?.data;
      return (data.call && !before?.call) || (data.checkout && !before?.checkout);
    });
    this.tablecalls = calls;
    this.floor.markCells(
      'calls',
      calls.map(({ id, data }) => [id, { tablecall: { call: !!data.call, checkout: !!data.checkout } }]),
    );
    // By now the calls are stored and the floor is marked, so whoever is told finds the new state.
    this.changed();
    if (hasNew) this.alarm.ringCall();
  }
}
