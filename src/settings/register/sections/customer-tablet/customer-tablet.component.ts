/*
 * Locks and opens the tablets on the tables and sets what they show and allow. The locks are part
 * of the cells in gridSet and change through changeLayout, while the other options belong to the
 * clienttablet_options map. Most dialogs save that map at once through store, but
 * toggleClientTabletActivation hands its options to copy.change. Switching the activation off
 * touches both places, since it also opens the locked tables.
 */
import { Component, inject } from '@angular/core';
import type { TableCell } from '#records';
import { isPseudoCell } from '#records/layout';
import { rich } from '#ui';
import { HubUiModule } from '../../frame/hub-ui';
import { inMap, type OptionsOf } from '../../saving/changes';
import { Layout, tableList } from '../layout';
import { HubSection } from '../section';
import { Banners } from './banners';

/**
 * The bound itself is excluded: a margin of 99 is kept, 100 is not.
 */
const LARGEST_MARGIN = 100;
const ITEM_LIMITS = [3, 5, 10, 15];

/** The words of the row with the two locks. A tablet that is locked for its payment counts as locked. */
export function lockState(layout: readonly TableCell[]) {
  // Pseudo cells are dropped first, so that they cannot stop the label from saying that all tables
  // are locked or opened.
  const cells = layout.filter(cell => !isPseudoCell(cell));
  const locked = cells.filter(cell => cell.clientTabletLock);
  const open = cells.filter(cell => !cell.clientTabletLock);
  if (!open.length) return { label: 'All Tables Locked' };
  if (!locked.length) return { label: 'All Tables Opened' };
  // With tables 1 and 3 locked and 2 open, none of them named, the help reads "1 / 3", then
  // "Opened Tables:", then "2".
  return { label: 'Locked Tables:', help: `${tableList(locked)}\nOpened Tables:\n${tableList(open)}` };
}

/** What the tablets on the tables show and offer, and their locks. */
@Component({
  selector: 'app-customer-tablet',
  imports: [HubUiModule],
  templateUrl: './customer-tablet.component.html',
  styleUrl: './customer-tablet.component.scss',
})
export class CustomerTabletComponent extends HubSection {
  private readonly layout = inject(Layout);
  /**
   * Banners calls inject in its own fields, so it must be created in an injection context, as this
   * field initialiser is. Creating it later, in an event handler for example, would throw.
   */
  readonly banners = new Banners();

  protected get locks() {
    return lockState(this.settings.shopoptions.gridSet);
  }

  toggleClientTabletActivation(options: OptionsOf<'clienttablet_options'>) {
    this.settings.copy.change('customerTablet', inMap('clienttablet_options', options));
    // Only an explicit false opens the tables; when another option is toggled, activation is
    // undefined and the locks stay. The call is not awaited, which works because changeLayout
    // catches its errors and tells them itself.
    if (options.activation === false) void this.openLockedTablets();
  }

  /** The board no longer offers to open them. One that is locked for its payment opens by itself. */
  private openLockedTablets() {
    // The strict comparison with true picks out the ordinary locks. A cell with another truthy
    // lock value, as for a payment, is returned unchanged.
    return this.layout.changeLayout(cells =>
      cells.map(cell => (cell.clientTabletLock === true ? { ...cell, clientTabletLock: false } : cell)),
    );
  }

  async toggleClientTabletLock(clientTabletLock: boolean) {
    if (!this.settings.shopoptions.gridSet.length) return this.questions.presentToast("Sorry, Couldn't find table datas");
    const message = clientTabletLock ? 'All customer tablet will be locked.' : 'All customer tablet will open.';
    // Once confirmed, the value is written to every cell, so unlike openLockedTablets this also
    // replaces a lock that is held for a payment.
    if (await this.questions.ask(messages => messages.confirm({ header: 'Customer Tablet Screen', message, ok: 'Confirm' })))
      await this.layout.changeLayout(cells => cells.map(cell => ({ ...cell, clientTabletLock })));
  }

  async setClienttabletMessage() {
    const value = this.settings.shopoptions.clienttablet_options.welcomeMessages;
    const values = await this.questions.askValues({
      header: 'Message on customer tablet',
      fields: { welcomeMessages: { type: 'textarea', label: 'Message', placeholder: 'Messages', value } },
      ok: 'Save',
    });
    if (values) await this.store(values);
  }

  async whenCustomerPay() {
    const buttons = ['Call Attendant', 'Inform go to counter', 'Cancel'] as const;
    const choice = await this.questions.ask(messages => messages.sheet({ header: 'Checkout button works as', buttons }));
    // Calling the attendant is stored as null, that is, as no special mode.
    if (choice === 'Call Attendant') await this.store({ checkoutWorks: null });
    else if (choice) await this.informCounterMessage();
  }

  private async informCounterMessage() {
    const value = this.settings.shopoptions.clienttablet_options.checkoutMessage;
    const values = await this.questions.askValues({
      header: 'Checkout message',
      message: rich`Customer get to see this message<br />when press checkout button to pay`,
      fields: { checkoutMessage: { label: 'Message', placeholder: 'Please go to the counter to checkout', value } },
      ok: 'Save',
    });
    // The mode and its message are saved together, and only after the message is confirmed.
    // Leaving this dialog keeps the earlier checkout behaviour.
    if (values) await this.store({ checkoutWorks: 'informCounter', ...values });
  }

  async setClienttabletOption() {
    const { screenMargin, screenBgcolor } = this.settings.shopoptions.clienttablet_options;
    const values = await this.questions.askValues({
      header: 'Customer Tablet',
      fields: {
        margin: { type: 'number', label: 'Margin', placeholder: 'e.g. 15 (numbers only)', value: screenMargin },
        colour: { label: 'Background color', placeholder: 'e.g. #afafaf', value: screenBgcolor },
      },
      ok: 'Save',
    });
    if (!values) return;
    const { margin, colour } = values;
    // A margin of "15" is stored as typed. An empty one, "100" or text that is not a number, whose
    // comparison with NaN fails, is stored as null, and so is an empty colour. Clearing a field
    // thus removes the setting.
    await this.store({ screenMargin: margin && Number(margin) < LARGEST_MARGIN ? margin : null, screenBgcolor: colour || null });
  }

  async maxItemsOnceToggler() {
    const limits = ITEM_LIMITS.map(value => ({ text: `${value} items`, value }));
    const buttons = [{ text: 'OFF', role: 'destructive', value: null } as const, ...limits, 'Cancel' as const];
    const maxItemsOnce = await this.questions.ask(messages =>
      messages.sheet({ header: 'How many items can be ordered at once?', buttons }),
    );
    // OFF answers with null, which must be stored to lift the limit. The check therefore names
    // undefined and "Cancel" instead of testing for a truthy answer.
    if (maxItemsOnce !== undefined && maxItemsOnce !== 'Cancel') await this.store({ maxItemsOnce });
  }

  private store(options: OptionsOf<'clienttablet_options'>) {
    return this.settings.copy.save(inMap('clienttablet_options', options));
  }
}
