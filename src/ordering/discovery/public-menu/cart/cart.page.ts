import { Component, DestroyRef, inject, type OnInit } from '@angular/core';
import { NavController } from '@ionic/angular/nav-controller';
import { logoApple, storefront } from 'ionicons/icons';
import { GlobalVarService } from '#app';
import { type CardOpener, CartLines, setOrderType } from '#ordering/cart';
import { OrderLinesComponent } from '#ordering/cart/cart/parts';
import { OrderIds, OrderWriter } from '#ordering/cart/checkout';
import { CloudFunctions, Database, DeviceStorage, Held } from '#platform';
import { ApplePay, type CardSource } from '#platform/payments';
import { type CartEntry, type OrderLine, orderTypeNames } from '#records';
import { numbered, type Sale, saleTotals, takesOrderType } from '#records/sale';
import { Dialogs, Messages, type Notice, orderTypeIcons, useIcons } from '#ui';
import { UiModule } from '#ui/controls';
import { giveUpCart } from '../../cart-alert';
import { pay, payWithToken } from './paying';
import { checkout, updateOrTell } from './placing';

useIcons({ logoApple, storefront });

type Payment = 'applepay' | 'newcard' | 'later';
type OwnType = 'pickup' | 'dinein';

/** The cart of the public menu: takeaway or dine-in without a table, paid at the counter or by a card that the shop charges later. */
@Component({
  selector: 'app-cart',
  imports: [UiModule, OrderLinesComponent],
  templateUrl: './cart.page.html',
  styleUrl: './cart.page.scss',
})
export class OldCartPage implements OnInit, CardOpener {
  readonly gv = inject(GlobalVarService);
  readonly db = inject(Database);
  readonly storage = inject(DeviceStorage);
  readonly functions = inject(CloudFunctions);
  readonly messages = inject(Messages);
  readonly dialogs = inject(Dialogs);
  readonly cartLines = inject(CartLines);
  readonly orderIds = inject(OrderIds);
  readonly writer = inject(OrderWriter);
  readonly applePay = inject(ApplePay);
  private readonly navCtrl = inject(NavController);
  readonly held = new Held(inject(DestroyRef));

  name = '';
  contact = '';
  comment = '';
  tableno: string | number = '';
  payment: Payment = 'later';
  /** From the tap on "Checkout!" until the order is placed or given up. */
  onCheckout = false;
  /** The order for which the functions hold a card, and the total agreed to. */
  announced?: { id: string; total: number };

  protected readonly icons = orderTypeIcons;
  protected readonly tiles = [
    { type: 'pickup', name: 'Takeaway' },
    { type: 'dinein', name: 'Dine in' },
  ] as const;

  get entry(): CartEntry | undefined {
    return this.gv.cart.at(0);
  }

  get type() {
    return this.gv.pickup ?? 'pickup';
  }

  get isDirect() {
    return !!this.gv.directorderTable || !!this.gv.directorder;
  }

  get atTable() {
    return !!this.gv.directorderTable && this.gv.directorderTable !== 'takeaway';
  }

  get payments() {
    const { entry, type } = this;
    const apple = this.applePay.isOffered;
    const online = entry?.appPayable !== false || type === 'delivery';
    const atCounter = entry?.shopPayable !== false;
    const later = this.gv.user?.admin || (atCounter && type !== 'delivery');
    const all = [
      { value: 'applepay', icon: 'logo-apple', text: 'Pay with ApplePay', offered: online && apple },
      { value: 'newcard', icon: 'card', text: apple ? 'Pay with Card' : 'Pay Now', offered: online },
      { value: 'later', icon: 'storefront', text: `Pay at the restaurant${atCounter ? '' : ' (admin)'}`, offered: later },
    ] as const;
    return all.filter(({ offered }) => offered);
  }

  get canCheckout() {
    const { entry, type } = this;
    if (!entry || this.onCheckout || this.isDirect || type === 'delivery') return false;
    return this.allows(type) && !!this.name.trim() && !!this.contact.trim() && this.caltotal(entry).ordertotal >= 0;
  }

  ngOnInit() {
    const { gv, entry } = this;
    this.name = gv.user?.name ?? '';
    this.contact = gv.user?.contact ?? '';
    if (gv.directorderTable) gv.pickup = this.atTable ? 'dinein' : 'pickup';
    if (this.atTable) this.tableno = Number(gv.directorderTable) || '';
    if (entry) entry.item = numbered(entry.item);
    this.keepPaymentOffered(true);
  }

  /** No processing fee is added here, also for a card. */
  saleOf(entry: CartEntry): Sale {
    return { entry, shop: {}, pickup: this.type === 'delivery' ? 'pickup' : this.type, byCard: false };
  }

  caltotal(entry: CartEntry) {
    return saleTotals(this.saleOf(entry));
  }

  allows(type: OwnType) {
    return takesOrderType(this.entry ?? {}, type);
  }

  /** A shop that offers no way at all is paid at its counter. */
  keepPaymentOffered(takeFirst = false) {
    const offered = this.payments.map(({ value }) => value);
    if (takeFirst || !offered.includes(this.payment)) this.payment = offered.at(0) ?? 'later';
  }

  removeitem(line: OrderLine) {
    if (!this.onCheckout) this.cartLines.remove(line);
  }

  async ordertypeFunc(type: OwnType) {
    if (type === this.type || this.onCheckout) return;
    if (this.type === 'delivery')
      await this.goShopListToast('Please change the order type at the restaurant list and proceed new order again.');
    else if (this.allows(type)) await this.changeOrdertype(type);
    else this.presentToast(`${orderTypeNames[type]} order is unavailable with this restaurant now.`);
  }

  async changeOrdertype(type: OwnType) {
    if (!(await giveUpCart(this))) return;
    setOrderType(this, type);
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
      if (!(await updateOrTell(this))) return;
      if (this.payment === 'later') await checkout(this, null);
      else if (await pay(this)) await checkout(this, 'payrequested');
    } finally {
      this.onCheckout = false;
    }
  }

  payWithToken(source: CardSource, loading: Notice) {
    return payWithToken(this, source, loading);
  }

  close() {
    return this.dialogs.close(this);
  }

  presentToast(message: string) {
    this.messages.toast(message, { duration: 2500 });
  }
}
