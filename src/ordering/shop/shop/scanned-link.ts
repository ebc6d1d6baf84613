import { increment, serverTime } from '#platform';
import { docIn, type QrLink, qrLinkPath, qrScansPath } from '#records';
import type { ShopPage } from './shop.page';
import { TAKEAWAY } from './table-identity';

/** Follows a scanned code's link, and the link of the table that it is merged into, and enters the shop anew when either changes. */
export class ScannedLink {
  scanned?: QrLink;
  /** Both links as the page last entered with them. A watch that starts again, or hears from the server, repeats them. */
  private entered?: string;

  constructor(
    private readonly page: ShopPage,
    readonly qrkey: string,
  ) {}

  follow() {
    this.watch('qrSnapOrg', this.qrkey, link => {
      if (link.do === TAKEAWAY && JSON.stringify(link) !== JSON.stringify(this.scanned)) this.countScan(link);
      this.scanned = link;
      if (link.mergeTableKey) return this.watch('qrSnapMerged', link.mergeTableKey, target => this.enter(link, target));
      this.page.held.release('qrSnapMerged');
      this.enter(link, link);
    });
  }

  private watch(name: string, qrkey: string, take: (link: QrLink) => void) {
    const { page } = this;
    const unreadable = () => {
      if (!this.entered) page.fail('unreadable');
    };
    page.held.open(name, () =>
      page.db.watchDoc(qrLinkPath(qrkey), {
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

    const { page } = this;
    if (page.key !== followed.shopkey) page.shopdata = undefined;
    page.key = followed.shopkey;
    page.title = followed.title ?? page.shopdata?.name ?? followed.shopname ?? '';
    page.scannedQRObj = followed;
    page.specificCategoryToDisplay = scanned.specificCategoryToDisplay || null;
    void page.initHelper(String(followed.do ?? ''));
  }

  private expire() {
    const { gv, held, heldForCart, navCtrl } = this.page;
    held.releaseAll();
    heldForCart.releaseAll();
    gv.directorderTable = gv.directorderTableName = gv.directorderTableType = gv.cartcustom = null;
    this.page.presentToast('This QR is expired.');
    void navCtrl.navigateRoot('/home');
  }

  private countScan({ shopkey, shopname, desc }: QrLink) {
    const scan = { count: increment(1), lastScanedDate: serverTime(), desc: desc || 'Takeaway QR', shopnanme: shopname };
    this.page.db.merge(docIn(qrScansPath(shopkey), this.qrkey), scan).catch(error => console.warn('A scan was not counted.', error));
  }
}
