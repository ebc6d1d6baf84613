import { inject } from '@angular/core';
import { NavController } from '@ionic/angular/nav-controller';
import { OrderDestination } from '#app';
import { Database, increment, serverTime } from '#platform';
import { docIn, type QrLink, qrLinkPath, qrScansPath } from '#records';
import type { ShopEntry } from './entry';
import type { Ordering } from './ordering';
import { type ShopState, TAKEAWAY } from './shop-state';

/** Follows a scanned code's link, and the link of the table that it is merged into, and enters the shop anew when either changes. */
export class ScannedLink {
  private readonly db = inject(Database);
  private readonly navCtrl = inject(NavController);
  private readonly destination = inject(OrderDestination);
  /** The scanned code's link as it was last heard. */
  private heard?: string;
  /** Both links as the page last entered with them. A watch that starts again, or hears from the server, repeats them. */
  private entered?: string;

  constructor(
    private readonly shop: ShopState,
    private readonly entry: ShopEntry,
    private readonly ordering: Ordering,
  ) {}

  follow() {
    const { held, qrkey } = this.shop;
    if (!qrkey) return;
    this.watch('qrSnapOrg', qrkey, link => {
      const heard = JSON.stringify(link);
      if (link.do === TAKEAWAY && heard !== this.heard) this.countScan(qrkey, link);
      this.heard = heard;
      // Staff write these links, and could lead the guests of their shop to one that takes their money and serves nothing.
      if (link.mergeTableKey)
        return this.watch('qrSnapMerged', link.mergeTableKey, target => this.enter(link, target.shopkey === link.shopkey ? target : link));
      held.release('qrSnapMerged');
      this.enter(link, link);
    });
  }

  private watch(name: string, qrkey: string, take: (link: QrLink) => void) {
    const unreadable = () => {
      if (!this.entered) this.shop.fail('unreadable');
    };
    this.shop.held.open(name, () =>
      this.db.watchDoc(qrLinkPath(qrkey), {
        next: link => (link ? take(link) : this.expire()),
        unreachable: unreadable,
        error: unreadable,
      }),
    );
  }

  private enter(scanned: QrLink, followed: QrLink) {
    const links = JSON.stringify([scanned, followed]);
    if (links === this.entered) return;
    this.entered = links;

    const { shop } = this;
    if (shop.key !== followed.shopkey) shop.shopdata = undefined;
    shop.key = followed.shopkey;
    shop.title = shop.shopdata?.name ?? '';
    shop.scanned = scanned;
    shop.scannedQRObj = followed;
    void this.entry.initHelper(String(followed.do ?? ''));
  }

  private expire() {
    const { gv, held } = this.shop;
    held.releaseAll();
    this.ordering.heldForCart.releaseAll();
    this.destination.choose();
    gv.cartcustom = null;
    this.shop.presentToast('This QR is expired.');
    void this.navCtrl.navigateRoot('/home');
  }

  private countScan(qrkey: string, { shopkey, shopname, desc }: QrLink) {
    const scan = { count: increment(1), lastScanedDate: serverTime(), desc: desc || 'Takeaway QR', shopnanme: shopname };
    this.db.merge(docIn(qrScansPath(shopkey), qrkey), scan).catch(error => console.warn('A scan was not counted.', error));
  }
}
