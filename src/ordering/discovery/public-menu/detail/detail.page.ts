import { Component, inject, type OnDestroy, type OnInit } from '@angular/core';
import { GlobalVarService } from '#app';
import { CartLines } from '#ordering/cart';
import {
  canOrderNow,
  ItemPictureComponent,
  MenuNoteComponent,
  OptionSetComponent,
  orderingHours,
  type Situation,
  type ItemViewer,
  voteForOrdering,
  whyNotNow,
} from '#ordering/cart/detail';
import { Database, Held } from '#platform';
import {
  availability,
  categoriesOf,
  type MenuItem,
  type OrderLineExtra,
  plateOf,
  type Shop,
  shopClock,
  ShopStatus,
  slugOf,
} from '#records';
import {
  isSetShown,
  lacksRequiredChoice,
  linesFor,
  lineTotal,
  type MarkedChoice,
  type MarkedSet,
  MAX_QUANTITY,
  optionRecords,
  selectedChoices,
  settleChoices,
  unitPrice,
  unmarkedSets,
} from '#records/lines';
import { isClosedToCustomers } from '#records/sale';
import { Dialogs, type Inputs, Messages } from '#ui';
import { UiModule } from '#ui/controls';

/** Everybody is a customer here, the shop's own people too. */
const CUSTOMER: ItemViewer = {
  staff: false,
  compact: false,
  editsMenu: false,
  marksSoldout: false,
  seesKitchenName: false,
  countsChoices: false,
  writesNote: true,
  tagsNote: false,
};

/** Which sets were folded when an item was last shown, for as long as its menu page keeps the item. */
const folded = new WeakMap<MenuItem, (boolean | undefined)[]>();

/** The item detail of the public menu. It closes with the role "add" when the item has gone into the cart. */
@Component({
  selector: 'app-detail',
  imports: [UiModule, ItemPictureComponent, MenuNoteComponent, OptionSetComponent],
  templateUrl: './detail.page.html',
  styleUrl: './detail.page.scss',
})
export class OldDetailPage implements OnInit, OnDestroy {
  declare readonly opensWith: Inputs<OldDetailPage, 'menu' | 'menukey' | 'shopkey' | 'shopdata'>;

  readonly gv = inject(GlobalVarService);
  private readonly db = inject(Database);
  private readonly messages = inject(Messages);
  private readonly dialogs = inject(Dialogs);
  private readonly cartLines = inject(CartLines);

  menu!: MenuItem;
  menukey = '';
  shopkey = '';
  shopdata: Shop = {};

  sets: MarkedSet[] = [];
  daytoday = 0;
  quantity = 1;
  comment: string | null = '';
  extra: OrderLineExtra[] = [];
  totalamount = 0;
  platetotal = 0;
  /** The required set that stopped the last add. */
  missingSet?: MarkedSet;

  protected readonly viewer = CUSTOMER;
  private menuprice = 0;
  private adding = false;
  private hours!: ReturnType<typeof orderingHours>;
  private readonly held = new Held();

  get type() {
    return this.gv.pickup ?? 'pickup';
  }

  get shownSets() {
    return this.sets.filter(isSetShown);
  }

  get isBlocked() {
    return !!this.shopdata.orderVote || !canOrderNow(this.situation);
  }

  get buttonText() {
    return this.hours.isOpen || this.situation.menu.menustatus ? 'Add to Cart' : 'Not Available';
  }

  ngOnInit() {
    this.daytoday = this.clock.weekday;
    this.sets = unmarkedSets(this.menu.options);
    this.limitTimeChk();
    this.getextratotal();
    this.sets.forEach((set, at) => (set.hide = (set.type === 'daily' && !set.selectedname) || folded.get(this.menu)?.[at]));
  }

  ngOnDestroy() {
    folded.set(
      this.menu,
      this.sets.map(set => set.hide),
    );
    this.held.releaseAll();
  }

  /** Only a window's times count here, not its days. */
  limitTimeChk() {
    const shop = { ...this.shopdata, limittime: this.shopdata.limittime?.map(window => ({ ...window, day: null, daytxt: null })) };
    const category = categoriesOf(shop).find(({ name }) => slugOf(name) === slugOf(this.menu.category));
    this.hours = orderingHours(shop, category, this.clock);
  }

  clickradio(set: MarkedSet, choice: MarkedChoice) {
    if (choice.soldout) return;
    for (const other of set.items) other.selected = other === choice;
    this.getextratotal();
  }

  clickcheckbox(set: MarkedSet, choice: MarkedChoice) {
    if (choice.soldout) return;
    const isFull = selectedChoices(set).length >= (set.multiselect ?? 1);
    if (!choice.selected && isFull) return this.presentToast(`This option can be selected up to ${set.multiselect}`);
    choice.selected = !choice.selected;
    this.getextratotal();
  }

  changeQuantity(by: number) {
    this.quantity = Math.min(Math.max(this.quantity + by, 0), MAX_QUANTITY);
    this.gettotal();
  }

  getextratotal() {
    settleChoices(this.sets, this.daytoday);
    this.extra = optionRecords(this.sets, this.type);
    this.missingSet = undefined;
    this.gettotal();
  }

  gettotal() {
    const { menu, quantity, type, shopdata: shop } = this;
    this.menuprice = unitPrice(menu, quantity, { shop, type, now: this.clock });
    this.totalamount = lineTotal(this.menuprice, this.extra, quantity);
    this.platetotal = (plateOf(menu, shop.plateitemList)?.price ?? 0) * quantity;
  }

  async tapAdd() {
    this.limitTimeChk();
    if (this.shopdata.orderVote) await this.orderVoteWarning();
    else if (this.isBlocked) this.qtyWarning();
    else await this.asyncAddtoCard();
  }

  qtyWarning() {
    this.presentToast(whyNotNow(this.situation));
  }

  async orderVoteWarning() {
    const { gv, db, messages, shopkey } = this;
    if (await this.held.latest('vote', voteForOrdering({ gv, db, messages }, shopkey))) this.close();
  }

  async asyncAddtoCard() {
    if (this.adding) return;
    this.missingSet = this.shownSets.find(lacksRequiredChoice);
    if (this.missingSet) {
      this.missingSet.hide = false;
      return this.presentToast('Please select option(s).');
    }
    const question = { message: 'Order is only available with one restaurant. Wanna reset and proceed?' };
    this.adding = true;
    if (await this.cartLines.makeRoomFor(this.shopkey, question)) this.cartfunc();
    else this.adding = false;
  }

  cartfunc() {
    const { menukey, menu, menuprice, extra, quantity, comment } = this;
    const lines = linesFor({ menukey, menu, menuprice, extra, quantity, comment, plates: this.shopdata.plateitemList });
    this.cartLines.add(this, lines, { apart: true });
    void this.dialogs.close(this, undefined, 'add');
  }

  close() {
    void this.dialogs.close(this);
  }

  presentToast(message: string, color = 'light') {
    this.messages.toast(message, { color, duration: 2200 });
  }

  private get clock() {
    return shopClock(this.shopdata, new Date());
  }

  /** Of a shop that takes no orders online this screen says only that it opens later. */
  private get situation(): Situation {
    const { menu, shopdata, type, quantity } = this;
    const status = shopdata.status === ShopStatus.temporarilyClosed ? shopdata.status : undefined;
    const takesTables = !isClosedToCustomers(shopdata, true);
    return {
      ...this.hours,
      menu: { ...menu, menustatus: availability(menu, type) === 'orderable' },
      shop: { ...shopdata, status },
      type,
      table: takesTables ? this.gv.directorderTable : null,
      quantity,
    };
  }
}
