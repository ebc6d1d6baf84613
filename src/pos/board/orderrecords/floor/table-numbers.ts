/*
 * Lets staff type the shop's table numbers as ranges, and put a number on a single dine-in order.
 * Both check the input before they write, and turn a failed write into a message. The list goes to
 * the shop's record and then to this device, while an order's number goes to the order and then to
 * its bill docket.
 */
import { tablenumberModal } from '#pos/entry';
import { changeBillDockets, type Docket } from '#pos/orders';
import { orderPath, shopPath, tableNickname, tableNumber } from '#records';
import { rich, tellFailure, tellIfQueued } from '#ui';
import { BoardPart } from '../board-part';
import type { Floor } from './floor';
import { HIGHEST_TABLE, isNumberList, numbersIn } from './rules/number-list';

const examples = rich`* Input Example *<br />30 ----&gt; 1,2,...,29,30<br />1-30 ----&gt; 1,2,...,29,30<br />1-3,11-13 ----&gt; 1,2,3,11,12,13`;

/** The numbers of a shop that has no floor plan: its list of tables, and the number on a guest's stand. */
export class TableNumbers extends BoardPart {
  constructor(private readonly floor: Floor) {
    super();
  }

  /**
   * Retry calls the method again and opens a fresh prompt, so it goes round until the text passes
   * or staff close it.
   */
  async tablenumbersetting(): Promise<void> {
    const text = await this.screen.ask('table numbers', () =>
      this.messages.prompt({ header: 'Would you like to change tables?', message: examples, ok: 'Update' }),
    );
    // Only undefined ends it here; an empty text goes on to the check.
    if (text === undefined) return;
    if (!isNumberList(text)) {
      const complaint = { subHeader: 'Your input is incorrect.', message: 'Only available numbers(0~9), dash(-) and comma(,).' };
      const retries = await this.screen.ask('table numbers', () => this.messages.confirm({ ...complaint, cancel: 'Close', ok: 'Retry' }));
      return retries ? this.tablenumbersetting() : undefined;
    }

    const realTables = numbersIn(text);
    // A text that yields no numbers leaves the stored list as it is.
    if (!realTables.length) return;
    try {
      tellIfQueued(this.messages, await this.db.update(shopPath(this.shop.shopkey), { realTables }));
      // Stored after the update, so a write that throws leaves this device's list unchanged.
      this.storage.save('realTables', realTables);
    } catch (error) {
      tellFailure(this.messages, 'The table numbers were not saved.', error);
    }
  }

  async dineinNumber({ orderkey, detail }: Docket) {
    const inputs = { gridTables: this.floor.gridTables, POSTYPE: this.shop.POSTYPE };
    const { data } = await this.dialogs.open(this.screen.heldInView, tablenumberModal, inputs);
    // A table picked on the floor wins over a typed number. Number 0 survives, as ?? skips only
    // null and undefined.
    const chosen = data?.item?.tblno ?? data?.dineinno?.trim();
    if (chosen === undefined || chosen === '') return;
    const dineinno = tableNumber(chosen);
    // Null means that the input was no table number. Zero is allowed, so the test is against null
    // and not for falsiness.
    if (dineinno === null || dineinno > HIGHEST_TABLE) return this.screen.presentToast(`Enter a number from 0 to ${HIGHEST_TABLE}.`);

    // The name of an earlier table would go on showing in place of a typed number.
    const tableName = tableNickname(data?.item?.name);
    try {
      await this.db.update(orderPath(orderkey), { 'detail.dineinno': dineinno, 'detail.tableName': tableName });
      // Only a bill whose first order is this one takes over the number. On a bill of orders A and
      // B, a new number for A changes the docket, while one for B returns it unchanged.
      await changeBillDockets(this.db, detail.shopkey, orderkey, (docket, bill) =>
        bill.orderkeyArr[0] === orderkey ? { ...docket, detail: { ...docket.detail, dineinno, tableName } } : docket,
      );
    } catch (error) {
      tellFailure(this.messages, 'The table number was not saved.', error);
    }
  }
}
