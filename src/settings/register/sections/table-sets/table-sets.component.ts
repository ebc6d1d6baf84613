/*
 * Keeps named copies of the table layout in a collection under the shop, and puts one of them back
 * on the floor when asked. `layout.gridSetList` is the local list of sets: selecting refills it
 * from the database, saving appends to it, and deleting offers what it holds at that moment
 * without reading again. Applying a set first asks `layout.mayBecome` and then writes through
 * `layout.changeLayout`.
 */
import { Component, inject } from '@angular/core';
import { docIn, type TableCell } from '#records';
import { tableSetsPath, withLocksOf } from '#records/layout';
import { tellFailure, tellIfQueued } from '#ui';
import { HubUiModule } from '../../frame/hub-ui';
import { Layout } from '../layout';
import { HubSection } from '../section';
import { readTypedShop } from '../typed-shop';

const MOST_SETS = 3;

@Component({
  selector: 'app-table-sets',
  imports: [HubUiModule],
  templateUrl: './table-sets.component.html',
  styleUrl: '../actions.scss',
})
export class TableSetsComponent extends HubSection {
  readonly layout = inject(Layout);

  /** Keeps the layout as a set. The "Save" of the list of tables makes it the shop's. */
  async saveGridset() {
    // The limit is checked against a new read, not against the local list. A failed read gives
    // undefined, and then no name is asked for.
    const sets = await this.readSets();
    if (sets && sets.length >= MOST_SETS) this.questions.presentToast(`Max Table Set number is ${MOST_SETS}`);
    else if (sets) await this.enterGridSetName(this.layout.workingLayout);
  }

  private async enterGridSetName(gridSet: TableCell[]) {
    const fields = { name: { placeholder: 'Table set name' } };
    const values = await this.questions.askValues({ header: 'Enter table set name', fields, ok: 'Save' });
    // A dismissed question gives undefined and a name of blanks gives an empty text; both end here
    // with nothing stored.
    const name = values?.name.trim();
    if (!name) return;
    try {
      const { id, outcome } = await this.db.add(tableSetsPath(this.settings.shopkey), { name, gridSet });
      // Comes after the write, so a refused set is not listed, and gives the set its database id,
      // which `deleteGridSet` needs.
      this.layout.gridSetList.push({ id, data: { name, gridSet } });
      tellIfQueued(this.questions.messages, outcome, 'Saved the table set.');
    } catch (error) {
      tellFailure(this.questions.messages, 'The table set was not saved.', error);
    }
  }

  async selectGridSet() {
    const sets = await this.readSets();
    if (!sets) return;
    this.layout.gridSetList = sets;
    if (!sets.length) return this.questions.presentToast('No saved table set');
    // Cancelling leaves `cells` undefined, which the array check below turns into a quiet return.
    const cells = (await this.chooseSet('Select Table Set'))?.data.gridSet;
    if (!Array.isArray(cells) || !(await this.layout.mayBecome(cells))) return;
    // The locks come from the cells stored at the time of the write, not from the set. The draft
    // is dropped only once the change went through, as it would otherwise go on hiding the applied
    // set.
    if (await this.layout.changeLayout(stored => withLocksOf(stored, cells))) this.layout.layoutDraft = undefined;
  }

  async deleteGridSet() {
    const set = await this.chooseSet('Select Table Set to delete');
    if (!set || !(await this.questions.ask(messages => messages.confirm({ header: `Delete "${set.data.name}"?`, ok: 'Delete' })))) return;
    try {
      const outcome = await this.db.delete(docIn(tableSetsPath(this.settings.shopkey), set.id));
      tellIfQueued(this.questions.messages, outcome, 'Deleted the table set.');
      // Compares by identity, which works because `chooseSet` returns the very object from the
      // list; sets of the same name stay apart.
      this.layout.gridSetList = this.layout.gridSetList.filter(other => other !== set);
    } catch (error) {
      tellFailure(this.questions.messages, 'The table set was not deleted.', error);
    }
  }

  async getGridset_fromOtherShop() {
    const fields = { key: { placeholder: 'shopkey' } };
    const values = await this.questions.askValues({ header: 'Enter shop key to get Table Set', fields, ok: 'Confirm' });
    // A dismissed question or a shop that was not found ends without a further step; a shop
    // without tables gets its own toast.
    const other = await readTypedShop(this.db, this.questions.messages, values?.key);
    if (other?.data.gridSet?.length) await this.enterGridSetName(other.data.gridSet);
    else if (other) this.questions.presentToast('This shop has no tables.');
  }

  /**
   * Undefined means that the read failed and the user was told; an empty array means that there
   * are no sets.
   */
  private async readSets() {
    try {
      return await this.questions.heldInView.latest('table sets', this.db.list({ collection: tableSetsPath(this.settings.shopkey) }));
    } catch (error) {
      tellFailure(this.questions.messages, 'The table sets did not load.', error);
      return undefined;
    }
  }

  private async chooseSet(header: string) {
    const sets = this.layout.gridSetList.map(set => ({ text: set.data.name, value: set }));
    const chosen = await this.questions.ask(messages => messages.sheet({ header, buttons: [...sets, 'Cancel'] }));
    return chosen === 'Cancel' ? undefined : chosen;
  }
}
