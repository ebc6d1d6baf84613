import { Component, DestroyRef, inject, type OnInit } from '@angular/core';
import { NavController } from '@ionic/angular/nav-controller';
import { logoApple, storefront } from 'ionicons/icons';
import { GlobalVarService, OrderDestination } from '#app';
import { CartLines } from '#ordering/cart';
import { OrderLinesComponent } from '#ordering/cart/cart/parts';
import { Held } from '#platform';
import { type OrderLine, orderTypeNames } from '#records';
import { numbered } from '#records/sale';
import { Dialogs, Messages, orderTypeIcons, useIcons } from '#ui';
import { UiModule } from '#ui/controls';
import { giveUpCart } from '../../cart-alert';
import { OrderForm, type OwnType } from './order-form';
import { Paying } from './paying';
import { Placing } from './placing';

useIcons({ logoApple, storefront });

/** The cart of the public menu: takeaway or dine-in without a table, paid at the counter or by a card that the shop charges later. */
@Component({
  selector: 'app-cart',
  imports: [UiModule, OrderLinesComponent],
  templateUrl: './cart.page.html',
  styleUrl: './cart.page.scss',
})
export class OldCartPage implements OnInit {
  readonly gv = inject(GlobalVarService);
  private readonly destination = inject(OrderDestination);
  private readonly messages = inject(Messages);
  private readonly dialogs = inject(Dialogs);
  private readonly cartLines = inject(CartLines);
  private readonly navCtrl = inject(NavController);
  private readonly held = new Held(inject(DestroyRef));

  readonly form = new OrderForm();
  readonly paying = new Paying(this.form, this.held);
  private readonly placing = new Placing(this.form, this.held, () => this.close());

  tableno: string | number = '';
  /** From the tap on "Checkout!" until the order is placed or given up. */
  onCheckout = false;

  protected readonly icons = orderTypeIcons;
  protected readonly tiles = [
    { type: 'pickup', name: 'Takeaway' },
    { type: 'dinein', name: 'Dine in' },
  ] as const;

  get isDirect() {
    return !!this.gv.directorderTable || !!this.gv.directorder;
  }

  get atTable() {
    return !!this.gv.directorderTable && this.gv.directorderTable !== 'takeaway';
  }

  get canCheckout() {
    const { form } = this;
    const { entry, type } = form;
    if (!entry || this.onCheckout || this.isDirect || type === 'delivery') return false;
    return form.allows(type) && !!form.name.trim() && !!form.contact.trim() && form.caltotal(entry).ordertotal >= 0;
  }

  ngOnInit() {
    const { gv, form } = this;
    if (gv.directorderTable) this.destination.change({ pickup: this.atTable ? 'dinein' : 'pickup' });
    if (this.atTable) this.tableno = Number(gv.directorderTable) || '';
    if (form.entry) form.entry.item = numbered(form.entry.item);
    form.keepPaymentOffered(true);
  }

  removeitem(line: OrderLine) {
    if (!this.onCheckout) this.cartLines.remove(line);
  }

  async ordertypeFunc(type: OwnType) {
    const { form } = this;
    if (type === form.type || this.onCheckout) return;
    if (form.type === 'delivery')
      await this.goShopListToast('Please change the order type at the restaurant list and proceed new order again.');
    else if (form.allows(type)) await this.changeOrdertype(type);
    else this.presentToast(`${orderTypeNames[type]} order is unavailable with this restaurant now.`);
  }

  async changeOrdertype(type: OwnType) {
    const { held, messages, cartLines } = this;
    if (!(await giveUpCart({ held, messages, cartLines }))) return;
    this.destination.setOrderType(type);
    this.presentToast(`Order Type has changed to ${orderTypeNames[type]}`);
    await this.close();
  }

  async goShopListToast(message: string) {
    if (!(await this.messages.toast(message, { duration: 3500, button: 'Go' }).closed)) return;
    await this.close();
    this.gv.locationon = true;
    await this.navCtrl.navigateForward('/home/list');
  }

  async order() {
    if (!this.canCheckout) return;
    this.onCheckout = true;
    this.held.release('failure');
    try {
      if (!(await this.placing.updateOrTell())) return;
      if (this.form.isFree || this.form.payment === 'later') await this.placing.checkout(null);
      else if (await this.paying.pay()) await this.placing.checkout('payrequested');
    } finally {
      this.onCheckout = false;
    }
  }

  close() {
    return this.dialogs.close(this);
  }

  presentToast(message: string) {
    this.messages.toast(message, { duration: 2500 });
  }
}
