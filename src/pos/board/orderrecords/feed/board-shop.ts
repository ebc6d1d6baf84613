import { inject, Injectable } from '@angular/core';
import { AuthDataService, GlobalVarService } from '#app';
import type { ListedItem } from '#menu/listing';
import { Database, type Doc, keepWatching, keepWatchingDoc } from '#platform';
import { Connection } from '#pos/orders';
import {
  type AddorderOptions,
  type ByServiceType,
  categoriesOf,
  type Changes,
  type GroupCategory,
  type LimitTime,
  type MenuCategory,
  type MenuItem,
  menuPath,
  type PlateItem,
  type PosOptions,
  type PosType,
  type PrinterSetting,
  printsDocketsAutomatically,
  sellsByUnit,
  type Shop,
  shopPath,
} from '#records';
import { Messages, tellFailure } from '#ui';
import { BoardScreen } from '../board-screen';
import { type BoardCategory, type BoardGroup, boardMenu } from './board-menu';

/** A setting that is switched off goes off on the board at once. */
function shopFields(shop: Shop) {
  const POSTYPE = shop.POSTYPE || false;
  const printers = Array.isArray(shop.printer_setting) ? shop.printer_setting : [];
  return {
    shopdata: shop,
    POSTYPE,
    KDS: !!shop.KDS,
    POS_options: shop.POS_options,
    addorder_option: shop.addorder_option ?? null,
    printer_setting: printers,
    printStatus: printers.some(printer => printer.docket),
    autokitchenprint: printsDocketsAutomatically(shop),
    showcashdrawer: !!POSTYPE && !!shop.showcashdrawer,
    lockCashdrawer: !!POSTYPE && !!shop.lockCashdrawer,
    surchargerate: (POSTYPE && Number(shop.surcharge)) || 0,
    favTools: shop.favTools ?? {},
    market: sellsByUnit(shop),
    setTableorderPassword: !!shop.setTableorderPassword,
    preparingTime: shop.preparingTime,
    preparingTimeDisplay: shop.preparingTimeDisplay ?? {},
    timerServerOptions: shop.timerServerOptions ?? {},
    orderedCategories: categoriesOf(shop),
    groupfunc: !!shop.groupCateFunc,
    limittime: shop.limittime,
    happyhour: shop.happyhour,
    plateitem: shop.plateitem ?? null,
    plateitemList: shop.plateitemList ?? [],
    plateitemGroupCate: shop.plateitemGroupCate ?? [],
    resettime: Number(shop.resettime) || 0,
  } satisfies Partial<BoardShop>;
}

/** The shop and its menu, as their live documents have them. Lists and maps are replaced when they change, so that rows can tell. */
@Injectable()
export class BoardShop {
  private readonly db = inject(Database);
  private readonly messages = inject(Messages);
  private readonly screen = inject(BoardScreen);
  private readonly gv = inject(GlobalVarService);
  private readonly authdata = inject(AuthDataService);
  private readonly connection = inject(Connection);

  shopdata?: Shop;
  shopname?: string;
  shopinfoLoading = false;
  POSTYPE: PosType | false = false;
  KDS = false;
  POS_options?: PosOptions;
  addorder_option: AddorderOptions | null = null;
  printer_setting: PrinterSetting[] = [];
  /** One of the printers prints dockets. */
  printStatus = false;
  autokitchenprint = false;
  showcashdrawer = false;
  lockCashdrawer = false;
  /** Percent. */
  surchargerate = 0;
  favTools: NonNullable<Shop['favTools']> = {};
  market = false;
  setTableorderPassword = false;
  preparingTime?: Shop['preparingTime'];
  preparingTimeDisplay: ByServiceType = {};
  timerServerOptions: NonNullable<Shop['timerServerOptions']> = {};

  menusLoading = true;
  menus: ListedItem[] = [];
  /** Those that have an item on sale. */
  categories: BoardCategory[] = [];
  orderedCategories: MenuCategory[] = [];
  groupfunc = false;
  groupCate: BoardGroup[] = [];
  soldoutCount = 0;
  limittime?: LimitTime[] | null;
  happyhour?: LimitTime[] | null;
  plateitem: boolean | null = null;
  plateitemList: PlateItem[] = [];
  plateitemGroupCate: GroupCategory[] = [];
  /** The hour at which the shop's business day starts. */
  resettime = 0;

  /** Hears that the fields are new. `opensAnew` is set at a start, and when the business day has got another beginning. */
  changed!: (opensAnew: boolean) => void;

  /** Empty only in the moment before the board leaves for the home page. */
  get shopkey() {
    return this.gv.user?.shopkey ?? '';
  }

  get useshortno() {
    return !!this.addorder_option?.useshortno;
  }

  /** The fields follow by themselves, also back again. A refusal is told, beginning with `what`, and gives nothing. */
  async change(changes: Changes<Shop>, what: string) {
    try {
      return await this.db.update(shopPath(this.shopkey), changes);
    } catch (error) {
      tellFailure(this.messages, `${what} was not saved.`, error);
      return undefined;
    }
  }

  /** Opens the feeds anew and shows today. What is on the screen stays until they have answered. */
  start() {
    const { held } = this.screen;
    const { shopkey, shopname } = this.gv.user ?? {};
    if (!shopkey) return;
    if (shopname) this.shopname = shopname;

    let items: Doc<MenuItem>[] | undefined;
    const buildMenu = () => {
      if (!items || !this.shopdata) return;
      Object.assign(this, boardMenu(items, this.shopdata));
      this.menusLoading = false;
    };

    let isFirst = true;
    held.open('shop', () =>
      this.authdata.shop$.subscribe(shop => {
        if (shop === undefined || (shop && shop.id !== shopkey)) return;
        const { resettime } = this;
        Object.assign(this, shopFields(shop?.data ?? {}));
        this.shopinfoLoading = false;
        buildMenu();
        this.changed(isFirst || resettime !== this.resettime);
        isFirst = false;
      }),
    );
    // The session delivers the shop; this only hears whether the server still answers for it.
    held.open('settings', () =>
      keepWatchingDoc(this.db, shopPath(shopkey), { next: () => undefined, live: isLive => this.connection.note('settings', isLive) }),
    );
    held.open('menu', () =>
      keepWatching(
        this.db,
        { collection: menuPath(shopkey), orderBy: ['name'] },
        {
          next: ({ docs }) => {
            items = docs;
            buildMenu();
          },
          live: isLive => this.connection.note('menu', isLive),
        },
      ),
    );
  }
}
