/*
 * Builds the parts of the order entry screen (shop, screen, destination, menu, cart, editing,
 * placing) and ties them to the frame around them. What the opener passed in is first copied into
 * the parts, and only then are they opened, because opening already reads it. After that the parts
 * work on each other directly, and the page keeps what concerns the whole screen: leaving it, the
 * action on the title and the switch between menu and cart. A finished placing comes back through
 * `close`, and destruction ends everything that was held.
 */
import { Component, type DoCheck, inject, type OnDestroy, type OnInit, ViewChild } from '@angular/core';
import { IonSearchbar } from '@ionic/angular/ion-searchbar';
import { GlobalVarService, KeptCart } from '#app';
import { DeviceStorage, Held } from '#platform';
import { isEqual } from '#records';
import { askOnce, Dialogs, type Inputs, Messages } from '#ui';
import { UiModule } from '#ui/controls';
import { Cart } from './cart/cart';
import { CartPanelComponent } from './cart/cart-panel.component';
import { CartEditing } from './cart/editing';
import { Destination } from './destination';
import { EntryScreen } from './entry-screen';
import { EntryShop, NO_OPENER } from './entry-shop';
import './icons';
import { EntryMenu } from './menu/entry-menu';
import { MenuPanelComponent } from './menu/menu-panel.component';
import { entryKeys, type EntryResult, type Errand, type TitleFunction } from './opening';
import { Placing } from './placing';

const DISCARD = { header: 'Discard Changes', message: 'Are you sure want to discard all changes?', ok: 'Discard' };

/** Order entry: staff fill a cart from the menu, and place it as a new order or put it into one that exists. */
@Component({
  selector: 'app-addorder',
  imports: [UiModule, IonSearchbar, CartPanelComponent, MenuPanelComponent],
  templateUrl: './addorder.page.html',
  styleUrl: './addorder.page.scss',
})
export class AddorderPage implements OnInit, DoCheck, OnDestroy {
  /**
   * `declare` creates no property at run time. These two only carry the types of the inputs and of
   * the result.
   */
  declare readonly opensWith: Inputs<AddorderPage, 'parent' | 'shopkey' | 'errand'>;
  declare readonly closesWith: EntryResult;
  /** Its frame, which Ionic hands it. */
  modal?: HTMLIonModalElement;
  /** What the opener hands in. The parts take it over, and go on from there. */
  parent = NO_OPENER;
  shopkey = '';
  errand: Errand = {};

  readonly gv = inject(GlobalVarService);
  private readonly kept = inject(KeptCart);
  private readonly storage = inject(DeviceStorage);
  private readonly messages = inject(Messages);
  private readonly dialogs = inject(Dialogs);
  private readonly held = new Held();

  /**
   * Initialisers run from top to bottom and each part takes some of those above it, so the order
   * of these fields must stay.
   */
  readonly shop = new EntryShop();
  readonly screen = new EntryScreen(this.held, this.shop);
  readonly destination = new Destination(this.shop, this.screen);
  /**
   * The panel does not exist yet at this point, so the callback looks it up only when the menu
   * calls it, and does nothing while no panel is rendered.
   */
  readonly menu = new EntryMenu(this.shop, this.screen, this.destination, () => this.menuPanel?.scrollToTop());
  readonly cart = new Cart(this.shop, this.screen, this.destination, this.menu);
  readonly editing = new CartEditing(this.shop, this.screen, this.destination, this.menu, this.cart);
  readonly placing = new Placing(this.shop, this.screen, this.destination, this.cart, result => this.close(result));

  titfunc: TitleFunction = 'searchmenu';
  /** An answer that comes late must not close what has been opened since. */
  private hasLeft = false;
  @ViewChild(MenuPanelComponent) private menuPanel?: MenuPanelComponent;

  /** The search bar takes the focus when it appears. */
  @ViewChild(IonSearchbar) set searchbar(bar: IonSearchbar | undefined) {
    // The setter also runs with undefined when the bar leaves the view.
    if (bar) this.held.after('focus', 100, () => void bar.setFocus());
  }

  ngOnInit() {
    const { modal, parent, shopkey, errand, screen } = this;
    this.gv.addorderModal = modal;
    // Closing with another role than the backdrop's goes through unasked. The backdrop role has to
    // pass `mayGoBack`, which may take one step back inside the screen and refuse.
    if (modal) modal.canDismiss = async (_, role) => role !== 'backdrop' || this.mayGoBack();
    // `splitview` and `viewmode` belong to the screen and become null when absent. The rest goes
    // to the destination, where a key the errand lacks leaves the present value as it is.
    const { splitview = null, viewmode = null, ...order } = errand;
    Object.assign(this.shop, { parent, shopkey });
    Object.assign(screen, { splitview, viewmode });
    Object.assign(this.destination, order);

    this.menu.open();
    this.destination.open();
    // Reads `order` and `modifying` from the destination to fill the cart with the order's lines,
    // so the errand must have been copied by now.
    this.cart.open();
    void screen.open();
    void this.placing.open();
    // The stored choice arrives later. Until then, or if none is stored, the title keeps its
    // initial action.
    void this.storage.get(entryKeys.titfunc).then(titfunc => (this.titfunc = titfunc ?? this.titfunc));
  }

  ngDoCheck() {
    // Change detection comes by here very often, so the menu is organised again only when it is
    // marked stale.
    if (this.menu.isMenuStale) this.menu.menuOrganising();
  }

  ngOnDestroy() {
    this.hasLeft = true;
    this.held.releaseAll();
    // Out of view, it is closed because its order is paid.
    if (!this.modal?.classList.contains('hidetemp')) this.placing.recallDocket();
    this.gv.addorderModal = undefined;
    // The kept cart is left alone when the page was opened without a shop.
    if (this.shopkey) this.kept.emptyCart();
  }

  async close(result?: EntryResult) {
    if (!this.hasLeft) await this.dialogs.leave(this, '/orderrecords', result);
  }

  /** The device's back button leads from the cart to the menu, and drops no lines unasked. */
  async mayGoBack(): Promise<boolean> {
    // Takes one step per call: a cart on its way refuses, the cart view gives way to the menu, an
    // open search is reset. Only when none of these applies may the page close, at once if the
    // lines equal those it opened with, otherwise after a confirmed question. A new order opens
    // with no lines, so an empty cart leaves unasked and one with a single line asks.
    const { screen, menu, cart } = this;
    if (cart.onCheckout) return false;
    if (screen.activatedView === 'cart') screen.activatedView = 'menu';
    else if (menu.searchmenuToggle) menu.resetSearch();
    else return isEqual(cart.lines, cart.opened) || !!(await askOnce(this.held, 'discard', () => this.messages.confirm(DISCARD)));
    return false;
  }

  titfuncOpen() {
    if (this.titfunc === 'scrolltop') this.contentScrollToTop();
    else this.menu.searchMenuInit();
  }

  async titfuncSet() {
    const choice = (text: string, value: TitleFunction) => ({
      text,
      value,
      role: value === this.titfunc ? ('selected' as const) : undefined,
    });
    const chosen = await this.messages.sheet({
      subHeader: 'Touch the title to ...',
      cssClass: 'servoraTheme',
      buttons: [choice('Search Menu', 'searchmenu'), choice('Scroll Top (Mobile Only)', 'scrolltop'), 'Cancel'],
    });
    // No answer or 'Cancel' keeps the present choice. Otherwise the inner assignment switches the
    // title at once, and the same value is stored.
    if (chosen && chosen !== 'Cancel') this.storage.save(entryKeys.titfunc, (this.titfunc = chosen));
  }

  contentScrollToTop() {
    this.menuPanel?.scrollToTop('smooth');
  }

  get showsBottomBar() {
    // `cart.lines` is empty while the shared cart belongs to another shop, so the shared count
    // alone would not do. With a till, the bar also needs the menu to be in view.
    return this.gv.cartcount > 0 && this.cart.lines.length > 0 && (!this.shop.hasTill || this.screen.activatedView === 'menu');
  }

  /** The tap on the bottom bar. */
  openCart() {
    // The basic type opens the cart as a dialog over the page. The others switch between the two
    // views, so a second tap leads back.
    if (this.shop.POSTYPE === 'basic') void this.cart.showcart();
    else this.screen.activatedView = this.screen.activatedView === 'cart' ? 'menu' : 'cart';
  }
}
