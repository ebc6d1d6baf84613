/*
 * Puts the device into customer-facing modes and edits what the pickup board shows. Entering a
 * mode goes through injected services, and a guest screen opens only after the user has agreed to
 * the lock. The board's settings take another path: a question shows the stored value, and its
 * answer goes to the settings copy to be saved, unless the question was cancelled. The two editors
 * for flags share one helper, which turns ticked boxes into a full set of on and off values.
 */
import { Component, inject } from '@angular/core';
import { NavController } from '@ionic/angular/nav-controller';
import { AuthDataService, GlobalVarService } from '#app';
import { CustomerScreenSwitch } from '#app/devices';
import { agreesToLock, enterCustomerTablet } from '#app/tablet-entry';
import { DeviceStorage } from '#platform';
import { pviewsettingModal } from '#screens';
import { type Choice, Dialogs } from '#ui';
import { HubUiModule } from '../../frame/hub-ui';
import { HubSection } from '../section';

/** The screens that face customers. */
@Component({
  selector: 'app-customer-screens',
  imports: [HubUiModule],
  templateUrl: './customer-screens.component.html',
  styleUrl: './customer-screens.component.scss',
})
export class CustomerScreensComponent extends HubSection {
  protected readonly gv = inject(GlobalVarService);
  private readonly nav = inject(NavController);
  private readonly authdata = inject(AuthDataService);
  private readonly storage = inject(DeviceStorage);
  private readonly dialogs = inject(Dialogs);
  private readonly customerScreen = inject(CustomerScreenSwitch);

  toggleCustomerscreen(active: boolean) {
    // The shop's key goes along because a device can hold this switch for several shops.
    return this.customerScreen.set(this.settings.shopkey, active);
  }

  enterCustomerTable() {
    const { gv, authdata, storage, nav } = this;
    return enterCustomerTablet({ gv, authdata, storage, nav, messages: this.questions.messages });
  }

  setPromotionView() {
    const { shopkey: key, shopoptions } = this.settings;
    const { name: shopname, newOrderedCate, promotionScreenArr } = shopoptions;
    return this.dialogs.open(this.questions.heldInView, pviewsettingModal, { key, shopname, newOrderedCate, promotionScreenArr });
  }

  gotoPickupboard() {
    return this.openGuestScreen('Pickup Board', '/oview');
  }

  async openGuestScreen(screen: string, address: string) {
    const { heldInView, messages } = this.questions;
    // Navigation waits for the agreement, so a refusal leaves the user in the hub.
    if (await agreesToLock(heldInView, screen, { authdata: this.authdata, messages })) await this.nav.navigateForward(address);
  }

  async setPickupboardMessage() {
    const value = this.settings.shopoptions.pickupboard_message;
    const message = await this.questions.ask(messages =>
      messages.prompt({
        header: 'Message on the Pickupboard',
        message: '(eg. Greetings, Notice, Warning or etc)',
        field: { type: 'textarea', placeholder: 'Enter messages on pickup board', value },
        ok: 'Confirm',
      }),
    );
    // An empty text is an answer too and is saved, which is how a message is cleared. Testing for
    // truthiness instead would make that impossible.
    if (message !== undefined) await this.settings.copy.save({ pickupboard_message: message });
  }

  async setPickupboardOrdertype() {
    const stored = this.settings.shopoptions.pickupboard_ordertype;
    const shown = await this.askForFlags('Order type to display on the pickupboard', stored, [
      { label: 'Dine-in', value: 'dinein' },
      { label: 'Takeaway', value: 'takeaway' },
      { label: 'Delivery', value: 'delivery' },
    ]);
    if (shown) await this.settings.copy.save({ pickupboard_ordertype: shown });
  }

  async setPickupboardStatetype() {
    const { isAdmin, shopoptions } = this.settings;
    // Without admin rights the New Order box is disabled, though it still shows the stored choice.
    const shown = await this.askForFlags('Display on the pickup board', shopoptions.pickupboard_orderstate, [
      { label: isAdmin ? 'New Order (admin)' : 'New Order', value: 'neworder', disabled: !isAdmin },
      { label: 'Preparing Order', value: 'preparing' },
      { label: 'Ready Order', value: 'ready' },
      { label: 'Logo and Message', value: 'message' },
    ]);
    if (shown) await this.settings.copy.save({ pickupboard_orderstate: shown });
  }

  /** A tick box for each flag; the answer has them all, on or off. */
  private async askForFlags<Flag extends string>(
    header: string,
    flags: Partial<Record<Flag, boolean | null>>,
    boxes: Choice<NoInfer<Flag>>[],
  ) {
    // A flag that is missing or null counts as off, so its box starts unticked.
    const options = boxes.map(box => ({ ...box, checked: !!flags[box.value] }));
    const ticked = await this.questions.ask(messages => messages.chooseMany({ header, options, ok: 'Confirm' }));
    // Built from the boxes rather than the ticks, so an unticked flag is stored as false: Dine-in
    // alone gives dinein true, takeaway false and delivery false. An empty list of ticks is truthy
    // and still saves all flags as off, while undefined passes through and the callers skip the
    // save.
    return ticked && Object.fromEntries(boxes.map(({ value }) => [value, ticked.includes(value)]));
  }
}
