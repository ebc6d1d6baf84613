/*
 * Shows the shop's printers and holds them in three forms: the list as stored, the working copy
 * that the controls change, and the opened state that a merge starts from. `begin` fills all
 * three, from the opener's list or from `load`, and makes the page ready to save. `save` merges
 * the working copy with what is stored by then and writes it together with the menu items that
 * name a renamed printer. Dialogs, pairing and printing are left to other modules, which get a
 * record of the working list.
 */
import { Component, type OnDestroy, type OnInit } from '@angular/core';
import { IonReorder } from '@ionic/angular/ion-reorder';
import { IonReorderGroup } from '@ionic/angular/ion-reorder-group';
import { AuthDataService, GlobalVarService } from '#app';
import { Database } from '#platform';
import {
  asOpened,
  categoriesOf,
  deepCopy,
  hasSameKey,
  menuItemPath,
  menuPath,
  mergedList,
  type PrinterSetting,
  randomKey,
  shopPath,
  withKeys,
} from '#records';
import { Dialogs, type Inputs, Messages, tellFailure, tellIfQueued, type ToastOptions } from '#ui';
import { UiModule } from '#ui/controls';
import { EmptyStateComponent } from '#ui/empty-state';
import { BluetoothService } from '../bluetooth.service';
import '../icons';
import { PrintTransport } from '../print-transport';
import { noLongerPrinted, transportOf } from '../printer-choice';
import { askCategories, askDocketOptions, askLettersAndWidth, askOrderCodeMessage, askReceiptOptions } from './option-dialogs';
import { choiceAfterTap, settingsOf, testPrintsOf } from './printer-records';
import { type PrinterKind, PrinterSetup, TOAST_MS } from './printer-setup';
import { renamedInItem, renamesOf } from './renaming';

/** The shop's printers. Every control changes the working list; only "Save" stores it. */
@Component({
  selector: 'app-printconfig',
  imports: [UiModule, EmptyStateComponent, IonReorder, IonReorderGroup],
  templateUrl: './printconfig.page.html',
  styleUrl: './printconfig.page.scss',
})
export class PrintconfigPage implements OnInit, OnDestroy {
  /**
   * `declare` creates no field at run time; both only give types to what an opener passes in and
   * gets back.
   */
  declare readonly opensWith: Inputs<PrintconfigPage, 'printers', 'allCategory' | 'setTableorderPassword'>;
  declare readonly closesWith: { printers: PrinterSetting[] };

  /** The opener's list; then a copy of it, the working list. A page that is reached by its route reads the shop's. */
  printers!: PrinterSetting[];
  /** The list as it was stored when the page opened. */
  oriprinters: PrinterSetting[] = [];
  /**
   * The names that the category dialog offers and that the warnings about lost categories go
   * through.
   */
  allCategory: string[] = [];
  /** The shop uses table order codes. */
  setTableorderPassword?: boolean | null;
  reorderMode = false;
  /**
   * `save` starts only from 'ready', so a second tap while 'saving' does nothing. A failed save
   * returns to 'ready' with the changes kept; a failed load stays at 'failed' until `load` runs
   * again.
   */
  state: 'loading' | 'failed' | 'ready' | 'saving' = 'loading';

  /** Only the platform's administrators may add more. */
  readonly maxPrinters = 10;
  readonly transportIcons = { 'Tcp/Ip': 'wifi', Bluetooth: 'bluetooth', Usb: 'link' };
  /**
   * What `mergedList` and `renamesOf` compare the working list with, to find out what was changed
   * on this page.
   */
  private opened = asOpened<PrinterSetting>([]);
  private readonly messages: Messages;

  constructor(
    readonly gv: GlobalVarService,
    readonly bluetoothService: BluetoothService,
    private readonly authdata: AuthDataService,
    private readonly db: Database,
    private readonly setup: PrinterSetup,
    private readonly transport: PrintTransport,
    private readonly dialogs: Dialogs,
    messages: Messages,
  ) {
    // The option dialogs get this same object, so their toasts last as long unless they give a
    // duration.
    this.messages = messages.withDefaults({ toast: { duration: TOAST_MS } });
  }

  /**
   * An empty list from an opener counts as given. Without one, `begin` still supplies an empty
   * array to work with, and `load` sets the state back to 'loading' at once, before its first
   * await.
   */
  ngOnInit() {
    const given = !!this.printers;
    this.begin(this.printers ?? []);
    if (!given) void this.load();
  }

  ngOnDestroy() {
    this.setup.held.releaseAll();
    this.bluetoothService.publishLinks();
  }

  /** There is a list to show and to save; an empty one that was never read must not replace the shop's. */
  get loaded() {
    return this.state === 'ready' || this.state === 'saving';
  }

  async load() {
    this.state = 'loading';
    try {
      const shopkey = (await this.authdata.knownUser())?.shopkey;
      const shop = shopkey ? await this.db.get(shopPath(shopkey)) : undefined;
      // Ends in the catch below, so a user without a shop and a failed read both lead to 'failed'.
      // A shop that merely has no printers goes on with an empty list.
      if (!shop) throw new Error('There is no current shop.');
      this.allCategory = categoriesOf(shop).map(({ name }) => name);
      this.setTableorderPassword = shop.setTableorderPassword;
      // Comes last because it sets 'ready', and by then the categories are in place.
      this.begin(shop.printer_setting ?? []);
    } catch (error) {
      console.warn('The printers did not load.', error);
      this.state = 'failed';
    }
  }

  async save() {
    const shopkey = this.gv.user?.shopkey;
    if (!shopkey || this.state !== 'ready') return;
    this.state = 'saving';
    try {
      const printers = await this.mergedPrinters(shopkey);
      const outcome = await this.store(shopkey, printers);
      // Set only after the write went through. Were it set earlier, `close` would find no change
      // after a failed save and drop the work without asking.
      this.oriprinters = printers;
      tellIfQueued(this.messages, outcome, 'Saved!');
      // Hands over the merged list, which may hold printers that another tablet has added and the
      // working list lacks.
      this.leave({ printers });
    } catch (error) {
      tellFailure(this.messages, 'The printers were not saved.', error);
    }
    this.state = 'ready';
  }

  async close() {
    // Compares the text of both lists, so a changed order counts as a change too.
    const changed = JSON.stringify(this.printers) !== JSON.stringify(this.oriprinters);
    const question = { header: 'Changed data found', subHeader: 'Are you sure to leave without saving?', ok: 'Leave' };
    if (changed && !(await this.messages.confirm(question))) return;
    this.printers = deepCopy(this.oriprinters);
    this.leave();
  }

  /** With a position, edits the printer there. */
  addPrinter(name = '', ip = '', position?: number) {
    this.bluetoothService.checkEnable();
    // The setup gets the question as a function, because it asks for the transport again when both
    // fields were left empty.
    if (position === undefined) return this.setup.add(this.printers, () => this.callActionSheet());
    return this.setup.edit(this.printers[position], { name, ip });
  }

  async callActionSheet(): Promise<PrinterKind> {
    const cancel = { text: 'Cancel', role: 'cancel', value: '' } as const;
    // A sheet that is dismissed without a button gives the same '' as 'Cancel'.
    return (await this.messages.sheet({ buttons: [cancel, 'USB', 'Bluetooth', { text: 'Wifi / LAN', value: 'wifi' }] })) ?? '';
  }

  async editPrinter(printer: PrinterSetting, position: number) {
    const action = await this.messages.sheet({
      header: 'Select an action',
      buttons: ['Edit Printer Info', 'Copy Printer', { text: 'Remove Printer', role: 'destructive' }, 'Cancel'],
    });
    if (action === 'Edit Printer Info') await this.addPrinter(printer.name, printer.ip, position);
    else if (action === 'Copy Printer') this.doCopyPrinter(printer);
    else if (action === 'Remove Printer') await this.removePrinter(position);
  }

  doCopyPrinter(printer: PrinterSetting) {
    // The deep copy keeps lists such as `exceptPrintCategory` from being shared with the original.
    // The new key lets the merge tell the two printers apart.
    this.printers.push({ ...deepCopy(printer), key: randomKey() });
  }

  async removePrinter(position: number) {
    // Worked out on a shortened copy of the list, so the warning can be part of the question while
    // the printer is still there.
    const lost = noLongerPrinted(this.printers, this.printers.toSpliced(position, 1), this.allCategory).join(', ');
    const message = lost && `Nothing would print ${lost} any more.`;
    if (!(await this.messages.confirm({ subHeader: 'Are you sure to remove this printer?', message, ok: 'Remove' }))) return;
    const [{ type, ip }] = this.printers.splice(position, 1);
    // A copied printer can have the same address and still need the link. The search runs after
    // the removal, or the printer would find itself and its link would never end.
    if (type === 'Bluetooth' && !this.printers.some(other => other.ip === ip)) await this.bluetoothService.disconnect(ip);
  }

  /**
   * Stored on the device at once, so neither 'Save' nor leaving without saving affects this
   * choice.
   */
  setReceiptPrinter(printer: PrinterSetting) {
    this.gv.receiptPrintSelected = choiceAfterTap(this.gv.receiptPrintSelected, printer, 'receipt');
    this.gv.save_receiptPrint(this.gv.receiptPrintSelected);
  }

  setDocketPrinter(printer: PrinterSetting) {
    this.gv.docketPrintSelected = choiceAfterTap(this.gv.docketPrintSelected, printer, 'docket');
    this.gv.saveDocketPrint(this.gv.docketPrintSelected);
  }

  opencategorylist(position: number) {
    return askCategories(this.messages, this.printers, position, this.allCategory);
  }

  async openprintsetting(position: number) {
    const dialog = await this.which('Which one you want to set?', settingsOf(this.printers[position], this.setTableorderPassword));
    // The values from `settingsOf` are names of methods of this page, so those methods and that
    // list have to be renamed together. The same holds for `testPrintsOf` in `printtest`.
    if (dialog) await this[dialog](position);
  }

  openreceiptsetting(position: number) {
    return askReceiptOptions(this.messages, this.printers[position]);
  }

  opendocketsetting(position: number) {
    return askDocketOptions(this.messages, this.printers[position]);
  }

  openlettersetting(position: number) {
    return askLettersAndWidth(this.messages, this.printers[position]);
  }

  openqrsetting(position: number) {
    return askOrderCodeMessage(this.messages, this.printers[position]);
  }

  async printtest(position: number) {
    const sample = await this.which('Which one you want to print?', testPrintsOf(this.printers[position]));
    if (sample) await this[sample](position);
  }

  testreceipt(position: number) {
    return this.printSample(position, 'sampleReceipt');
  }

  testdocket(position: number) {
    return this.printSample(position, 'sampleDocket');
  }

  teststicker(position: number) {
    return this.printSample(position, 'sampleSticker');
  }

  async bluetoothInit(position: number) {
    const { ip } = this.printers[position];
    // One button for both directions: a linked printer is unlinked after a question, any other is
    // linked. A failed attempt is only logged.
    if (this.bluetoothService.isLinked(ip)) await this.disconnectBluetoothPrinter(position);
    else await this.bluetoothService.connect(ip).catch(error => console.warn('The printer was not linked.', error));
  }

  async disconnectBluetoothPrinter(position: number) {
    const question = { header: 'Disconnect Printer', subHeader: 'Are you sure to disconnect printer?', ok: 'Disconnect' };
    if (await this.messages.confirm(question)) await this.bluetoothService.disconnect(this.printers[position].ip);
  }

  toggleReorder() {
    this.reorderMode = !this.reorderMode;
  }

  doReorder({ detail }: { detail: { complete(list: PrinterSetting[]): PrinterSetting[] } }) {
    // Ionic ends the drag with `complete`, which also returns the list in its new order.
    this.printers = detail.complete(this.printers);
  }

  presentToast(message: string, duration = TOAST_MS, color: ToastOptions['color'] = 'dark') {
    this.messages.toast(message, { duration, color });
  }

  private begin(printers: PrinterSetting[]) {
    // A record without a key gets its name as key, so two tablets give the same printer the same
    // key without having to agree on one.
    this.oriprinters = withKeys(printers, ({ name }) => name);
    this.printers = deepCopy(this.oriprinters);
    this.opened = asOpened(this.printers);
    this.state = 'ready';
  }

  /** Two tablets set up their printers at the same time: neither may take the other's out of the list. */
  private async mergedPrinters(shopkey: string): Promise<PrinterSetting[]> {
    // If the shop cannot be read now, the list from the opening takes its place and the merge sees
    // no changes by others.
    const shop = await this.db.current(shopPath(shopkey)).catch(() => undefined);
    // The same rule for keys as in `begin`; with another one, a stored printer would not match its
    // working copy and would be listed twice.
    const stored = withKeys(shop?.printer_setting ?? this.oriprinters, ({ name }) => name);
    return mergedList(this.printers, this.opened, stored, hasSameKey);
  }

  /** The items that a printer leaves off name it, so they follow its new name in the same step. */
  private async store(shopkey: string, printers: PrinterSetting[]) {
    const renames = renamesOf(this.printers, this.opened);
    // The whole menu is read only when a name has changed, and before the batch, which then does
    // nothing but write.
    const items = renames.size ? await this.db.currentList({ collection: menuPath(shopkey) }) : [];
    return this.db.batch(writes => {
      writes.update(shopPath(shopkey), { printer_setting: printers });
      for (const { id, data } of items) {
        const changes = renamedInItem(data, renames);
        // Items that name none of the renamed printers have no changes and are not written.
        if (Object.keys(changes).length) writes.update(menuItemPath(shopkey, id), changes);
      }
    });
  }

  private leave(result?: this['closesWith']) {
    void this.dialogs.leave(this, '/register', result);
  }

  /** Asks only when there is a choice. */
  private async which<Value>(header: string, buttons: { text: string; value: Value }[]): Promise<Value | undefined> {
    // With one button its value is taken without asking, and with none the result is undefined, so
    // the callers do nothing.
    return buttons.length > 1 ? this.messages.sheet({ header, buttons }) : buttons[0]?.value;
  }

  private printSample(position: number, sample: 'sampleReceipt' | 'sampleDocket' | 'sampleSticker') {
    const printer = this.printers[position];
    // The transport is worked out from the address again and goes into a copy, so the working
    // record stays as it is. The samples are loaded only when one is printed.
    return this.transport.print({ ...printer, type: transportOf(printer.ip) }, async job =>
      (await import('../documents/samples'))[sample](job, new Date()),
    );
  }
}
