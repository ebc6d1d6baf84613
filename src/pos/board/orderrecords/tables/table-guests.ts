/*
 * Stores how many guests an order or a table has, and switches the buffet of one table or of all
 * open ones. The table acted on is the cell selected on the floor, read anew at each call, since
 * the class keeps no selection itself. Buffet switches go through the shared timers part, which
 * also sets or clears the table's timer afterwards if the two are linked. Whether only buffet
 * categories are offered is a setting of the shop, apart from any single table.
 */
import { paxPopover } from '#ordering/cart';
import { serverTime } from '#platform';
import type { Docket } from '#pos/orders';
import { docIn, flexGroupsPath, guestsCounted, orderPath, tableLabel, tableTimersPath } from '#records';
import { rich, tellFailure, tellIfQueued } from '#ui';
import { BoardPart } from '../board-part';
import type { Floor } from '../floor/floor';
import type { ListChoice } from '../list/list-choice';
import type { TableTimers } from './table-timers';

const NOT_SAVED = 'The number of guests was not saved.';

/** How many guests sit at a table, and whether its buffet is open: they are then offered the menu's buffet groups. */
export class TableGuests extends BoardPart {
  constructor(
    private readonly list: ListChoice,
    private readonly floor: Floor,
    private readonly timers: TableTimers,
  ) {
    super();
  }

  async setpax(event: Event, { orderkey }: Docket) {
    const { data } = await this.dialogs.open(this.screen.heldInView, paxPopover, {}, { event });
    if (!data) return;
    // A count of 0 becomes null. The error ends here with a message, so the caller's promise still
    // resolves.
    await this.db
      .update(orderPath(orderkey), { 'orderinfo.pax': data.pax || null })
      .catch(error => tellFailure(this.messages, NOT_SAVED, error));
  }

  async setpaxTable(event: Event) {
    const cell = this.floor.selectedGridItem;
    if (!cell) return;
    const { data } = await this.dialogs.open(this.screen.heldInView, paxPopover, { pax: cell.pax }, { event });
    // A popover closed without data changes nothing, while one that gives data is stored even if
    // the number is the same.
    if (data) await this.seat(cell.tblno, data.pax);
  }

  /** The same number again clears the count. */
  async doPaxTable(guests: number) {
    const cell = this.floor.selectedGridItem;
    // With 2 guests stored, 2 again gives null, 3 gives 3 and 0 gives null.
    if (cell) await this.seat(cell.tblno, guests >= 1 && guests !== cell.pax ? guests : null);
  }

  /**
   * Both ways of counting a table end here. The write merges into the table's timer document and
   * leaves its other fields alone.
   */
  private seat(table: number | string, pax: number | null) {
    return this.db
      .merge(docIn(tableTimersPath(this.shop.shopkey), table), guestsCounted(pax, new Date()))
      .catch(error => tellFailure(this.messages, NOT_SAVED, error));
  }

  async setflexgroupcat() {
    const cell = this.floor.selectedGridItem;
    if (!cell || !this.list.isTableSelected) return;
    const table = Number(cell.tblno);
    const { linkBuffet, lastValue } = this.timers.tableTimerOptions;
    const path = docIn(flexGroupsPath(this.shop.shopkey), table);
    // Noted before the write, because the timer steps after the wait must follow what this tap did
    // and not what the cell says by then.
    const wasOpen = cell.flexgroupcat;
    const isSwitched = await this.timers.switchBuffets(writes =>
      wasOpen ? writes.delete(path) : writes.set(path, { open: true, openedDate: serverTime() }),
    );
    // The timer is touched only after a switch that worked, so a failed one leaves buffet and
    // timer as they were.
    if (!isSwitched || !linkBuffet) return;
    // Opening with a lastValue of 120 sets 120 on this table. Opening without one clears a timer
    // that is already there, as does closing.
    if (!wasOpen && lastValue) await this.timers.setTableTimer(lastValue, table);
    else if (wasOpen || cell.timervalue) await this.timers.clearTimers([table]);
  }

  async setflexgroupcatAll() {
    // Taken before the question, so a table whose buffet opens while staff are reading is not
    // closed unseen.
    const open = this.floor.gridTables.filter(cell => cell.flexgroupcat);
    if (!open.length) return this.screen.presentToast('No buffet On tables');
    const question = { header: 'All Buffet ON Tables', message: open.map(cell => tableLabel(cell, '')).join(', '), ok: 'All OFF' };
    if (!(await this.screen.ask('buffet', () => this.messages.confirm(question)))) return;
    const { shopkey } = this.shop;
    // The deletes are handed over as one switch for all the listed tables.
    await this.timers.switchBuffets(writes => open.forEach(({ tblno }) => writes.delete(docIn(flexGroupsPath(shopkey), tblno))));
  }

  async buffetCatOptions() {
    if (this.floor.selectedGridItem?.flexgroupcat) return this.screen.presentToast('Please turn off the buffet-on first');
    // Kept for two uses: it ticks the present option, and it later tells a real activation from a
    // mere confirmation.
    const wasOnly = !!this.shop.timerServerOptions.buffetOnly;
    const buffetOnly = await this.screen.ask('buffet', () =>
      this.messages.choose({
        header: 'Buffet Operation',
        subHeader: 'Applies to all tables',
        message: rich`The change takes effect from <br/>the newly entered table order.`,
        options: [
          { label: 'Buffet Category Only', value: true, checked: wasOnly },
          { label: 'Buffet and Normal Categories', value: false, checked: !wasOnly },
        ],
        ok: 'Confirm',
      }),
    );
    // Choosing both kinds of categories gives false and must still be stored, so the test is for
    // undefined alone.
    if (buffetOnly === undefined) return;
    const outcome = await this.shop.change({ 'timerServerOptions.buffetOnly': buffetOnly }, 'The buffet operation');
    // Without an outcome there is nothing more to tell. The extra text is given only when the
    // setting goes from off to on.
    if (outcome) tellIfQueued(this.messages, outcome, buffetOnly && !wasOnly ? 'Buffet Only has been activated.' : undefined);
  }
}
