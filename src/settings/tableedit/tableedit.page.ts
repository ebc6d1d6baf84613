import { Component, DestroyRef, inject, type OnInit } from '@angular/core';
import { squareOutline } from 'ionicons/icons';
import { GlobalVarService } from '#app';
import { Database, Held } from '#platform';
import { isSameTable, type ServiceType, shopPath, type TableCell } from '#records';
import { isPseudoCell } from '#records/layout';
import { askOnce, Dialogs, type Inputs, Messages, tellFailure, useIcons } from '#ui';
import { UiModule } from '#ui/controls';
import { isOn, type Switched, switchBack } from '#ui/editing';
import { named, nameError, UBER } from './table-name';

useIcons({ squareOutline });

const typeWords: Record<string, string> = { dinein: 'Dine-in', pickup: 'Takeaway', delivery: 'Delivery' };

/** Edits one cell of the table layout. Its opener saves the layout; the role says "save", "delete" or "cancel". */
@Component({
  selector: 'app-tableedit',
  imports: [UiModule],
  templateUrl: './tableedit.page.html',
  styleUrl: './tableedit.page.scss',
})
export class TableeditPage implements OnInit {
  declare readonly opensWith: Inputs<TableeditPage, 'item' | 'gridTables' | 'useshortno'>;
  declare readonly closesWith: { item: TableCell; useshortno?: boolean };

  item!: TableCell;
  gridTables: readonly TableCell[] = [];
  /** Every order of the shop gets a short number. */
  useshortno = false;

  /** The cell as it was when the editor opened. */
  itemOrg!: TableCell;
  /** It is one of the order-type cells, of which only the short number can be changed. */
  defaultTable = false;
  uberEatsToggle = false;
  /** Another table is the marketplace's. */
  uberEatsToggleDisabled = false;
  /** The name is yet to be tested. `save` does not wait for that: it tests the name itself. */
  namechecking = false;
  nameerror = '';

  readonly gv = inject(GlobalVarService);
  private readonly db = inject(Database);
  private readonly dialogs = inject(Dialogs);
  private readonly messages = inject(Messages);
  private readonly held = new Held(inject(DestroyRef));

  get title() {
    return this.defaultTable ? `Edit ${this.itemOrg.name}` : `Edit Table. ${this.itemOrg.tblno}`;
  }

  get fixedType() {
    return typeWords[this.itemOrg.tblno];
  }

  private get name() {
    return String(this.item.name ?? '').trim();
  }

  private get others() {
    return this.gridTables.filter(cell => !isSameTable(cell.tblno, this.itemOrg.tblno));
  }

  ngOnInit() {
    this.itemOrg = this.item;
    this.item = { ...this.item };
    this.defaultTable = isPseudoCell(this.item);
    this.uberEatsToggle = this.item.name === UBER;
    this.uberEatsToggleDisabled = this.others.some(cell => cell.name === UBER);
  }

  /** After a pause, or whoever types 12 would be told that table 1 exists. */
  namecheck() {
    this.nameerror = '';
    this.namechecking = true;
    this.held.after('name', 500, () => this.judgeName());
  }

  save() {
    if (this.defaultTable) return this.dialogs.close(this, { item: this.item, useshortno: this.useshortno }, 'save');
    if (this.judgeName()) return this.dialogs.close(this, { item: named(this.item, this.name), useshortno: this.useshortno }, 'save');
    return undefined;
  }

  close() {
    return this.dialogs.close(this, { item: this.itemOrg }, 'cancel');
  }

  removeTable() {
    return this.dialogs.close(this, undefined, 'delete');
  }

  ordertypeChanged(ordertype: ServiceType) {
    this.item.ordertype = ordertype;
    if (ordertype !== 'takeaway') this.item.autoshortno = false;
  }

  shapeChanged(type: TableCell['type']) {
    this.item.type = type;
  }

  /** Short numbers go either by table or for the whole shop. The shop's switch is stored at once, whatever becomes of the cell. */
  async shortnoToggle(event: Switched) {
    this.item.autoshortno = isOn(event);
    if (!this.item.autoshortno || !this.useshortno) return;
    const question = { header: 'Turn off Global Short Order Number', message: 'Do you want to set each tables individually?' };
    try {
      if (await this.confirms({ ...question, cancel: 'Disagree', ok: 'Confirm' })) {
        await this.db.update(shopPath(this.gv.user?.shopkey ?? ''), { 'addorder_option.useshortno': false });
        this.useshortno = false;
      }
    } catch (error) {
      tellFailure(this.messages, 'The global short order number is still on.', error);
    }
    this.item.autoshortno = !this.useshortno;
  }

  async uberToggleClick(event: Switched) {
    const isUberTable = isOn(event);
    if (!(await this.uberToggleAlert(isUberTable))) return switchBack(event);
    this.uberEatsToggle = isUberTable;
    this.item = isUberTable ? { ...this.item, name: UBER, ordertype: 'takeaway' } : { ...this.item, name: '', ordertype: '' };
    this.judgeName();
  }

  private uberToggleAlert(isUberTable: boolean) {
    return this.confirms(
      isUberTable
        ? { header: 'UberEats Table', message: 'This table will be set as an UberEats table.' }
        : { header: 'Basic table Setting', message: 'This table will be set as a basic table.' },
    );
  }

  private judgeName(): boolean {
    this.namechecking = false;
    this.nameerror = nameError(this.name, this.others, this.uberEatsToggle);
    return !this.nameerror;
  }

  private confirms(question: Parameters<Messages['confirm']>[0]) {
    return askOnce(this.held, 'question', () => this.messages.confirm({ ...question, backdropDismiss: false }));
  }
}
