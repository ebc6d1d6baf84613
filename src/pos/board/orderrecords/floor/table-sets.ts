import { type TableSet, tableSetsPath, withLocksOf } from '#records/layout';
import { tellFailure } from '#ui';
import { BoardPart } from '../board-part';
import type { FloorEditing } from './floor-editing';

/** The shop's named layouts. */
export class TableSets extends BoardPart {
  /** Filled while their list is open. */
  gridSetList: (TableSet & { key: string })[] = [];
  gridSetLoading = false;

  constructor(private readonly editing: FloorEditing) {
    super();
  }

  /** Opens the list, or closes it. */
  async loadGridSet() {
    if (this.gridSetLoading) return;
    if (this.gridSetList.length) return void (this.gridSetList = []);
    this.gridSetLoading = true;
    try {
      const sets = await this.db.currentList({ collection: tableSetsPath(this.shop.shopkey) });
      this.gridSetList = sets.filter(({ data }) => Array.isArray(data.gridSet)).map(({ id, data }) => ({ ...data, key: id }));
      if (!this.gridSetList.length) this.screen.presentToast('No tablet set');
    } catch (error) {
      tellFailure(this.messages, 'The table sets did not load.', error);
    } finally {
      this.gridSetLoading = false;
    }
  }

  async selectGridSet({ gridSet }: TableSet) {
    const isStored = await this.editing.storeLayout(stored => withLocksOf(stored, gridSet));
    if (isStored) this.gridSetList = [];
  }
}
