/*
 * Lists the current shop's vouchers by state, and lets the person make, reprint and expire them.
 * Loaded, newly made and changed vouchers all go through `take`, which rebuilds the lists and the
 * summary from them. Expiring and printing share `changeIfAvailable`, which decides by the stored
 * document in a transaction and puts what it found back into the list. A slip is printed only
 * after its count was stored.
 */
import { Component, DestroyRef, inject, type OnInit } from '@angular/core';
import { IonInfiniteScroll } from '@ionic/angular/ion-infinite-scroll';
import { IonInfiniteScrollContent } from '@ionic/angular/ion-infinite-scroll-content';
import { NavController } from '@ionic/angular/nav-controller';
import { helpCircle } from 'ionicons/icons';
import { GlobalVarService } from '#app';
import { Database, Held } from '#platform';
import { LongLists } from '#platform/long-lists';
import { type Voucher, voucherPath, vouchersPath } from '#records';
import { askOnce, Dialogs, Messages, modal, tellFailure, useIcons } from '#ui';
import { UiModule } from '#ui/controls';
import { ListHeadComponent } from '../list-head.component';
import { loyaltyGuideModal } from '../loyalty-guide/opening';
import { VoucherSlips } from './voucher-slips';
import { STATES, VoucherCardComponent } from './voucher-card.component';
import { type ListedVoucher, listsOf, stateOf, summaryOf, type VoucherState } from './vouchers';

useIcons({ helpCircle });

const generateModal = modal(() => import('./generate/voucher-generate.component').then(m => m.VoucherGenerateComponent), {
  cssClass: 'panel_modal',
  backdropDismiss: false,
});

const DRAWN_AT_ONCE = 30;
/**
 * Leads from a state to the list of that state in the result of `listsOf`; the names on the right
 * must match its keys.
 */
const LISTS = { available: 'unusedVouchers', expired: 'expiredVouchers', redeemed: 'usedVouchers' } as const;
const EXPIRE = {
  header: 'Expire Voucher',
  message: 'Are you sure you want to expire this voucher?\n(it cannot be expired if it has already redeemed.)',
};

/** The current shop's vouchers. */
@Component({
  selector: 'app-voucher',
  imports: [UiModule, IonInfiniteScroll, IonInfiniteScrollContent, ListHeadComponent, VoucherCardComponent],
  templateUrl: './voucher.page.html',
  styleUrl: '../card-list.scss',
})
export class VoucherPage implements OnInit {
  vouchers: ListedVoucher[] = [];
  /**
   * Starts with empty lists, so there is something to show before loading ends. The summary is
   * computed from this field and has to be declared after it.
   */
  lists = listsOf([], new Date());
  summary = summaryOf(this.lists);
  /** Null shows all. */
  filter: VoucherState | null = 'available';
  state: 'loading' | 'loaded' | 'failed' = 'loading';

  protected readonly filters = (['available', 'expired', 'redeemed'] as const).map(value => ({ value, ...STATES[value] }));
  protected readonly gv = inject(GlobalVarService);
  private readonly held = new Held(inject(DestroyRef));
  private drawn = DRAWN_AT_ONCE;
  /**
   * Ids in the order they were expired on this page. `listsOf` sorts by the position, highest
   * first: the second one expired has 1, the first 0, and the others -1.
   */
  private readonly expiredHere: string[] = [];
  /**
   * Ids with a change under way. A second tap on the same voucher is ignored until the first has
   * ended, while other vouchers can still be changed.
   */
  private readonly changing = new Set<string>();
  private readonly db = inject(Database);
  private readonly longLists = inject(LongLists);
  private readonly slips = inject(VoucherSlips);
  private readonly messages = inject(Messages);
  private readonly dialogs = inject(Dialogs);
  private readonly nav = inject(NavController);

  get shown() {
    // Only what is drawn is cut off here; the summary counts the full lists.
    return (this.filter ? this.lists[LISTS[this.filter]] : this.vouchers).slice(0, this.drawn);
  }

  ngOnInit() {
    if (this.gv.user?.shopkey) void this.getVoucherList();
    else void this.nav.navigateRoot('/home');
  }

  goBack() {
    void this.nav.navigateBack('/home');
  }

  async getVoucherList() {
    const shopkey = this.gv.user?.shopkey ?? '';
    try {
      const stored = await this.longLists.list({
        collection: vouchersPath,
        where: [['shopkey', '==', shopkey]],
        orderBy: [['issuedDate', 'desc']],
      });
      // The id is set last, so the document's own id wins over a field of that name in the data.
      this.take(stored.map(({ id, data }) => ({ ...data, id })));
      this.state = 'loaded';
    } catch (error) {
      console.warn('The vouchers did not load.', error);
      // `take` was not reached, so vouchers from an earlier load are kept.
      this.state = 'failed';
    }
  }

  changeViewList(tapped: VoucherState) {
    // A second tap on the active filter turns it off. Either way drawing starts again at 30.
    this.filter = tapped === this.filter ? null : tapped;
    this.drawn = DRAWN_AT_ONCE;
  }

  showMore(trigger: { complete(): unknown }) {
    this.drawn += DRAWN_AT_ONCE;
    // Tells the infinite scroll that this step is done; without it, it would not fire again.
    trigger.complete();
  }

  async generateVoucherModal() {
    const { data } = await this.dialogs.open(this.held, generateModal, {});
    if (!data) return;
    // The batch goes on top in reverse, in line with the newest-first order. Vouchers with the
    // same ids are taken out of the old list first, so none is shown twice.
    this.take([...data.toReversed(), ...this.vouchers.filter(({ id }) => !data.some(made => made.id === id))]);
  }

  openLoyaltyGuide() {
    void this.dialogs.open(this.held, loyaltyGuideModal, { value: 'voucher' });
  }

  async changeVoucherState({ id }: ListedVoucher) {
    if (!(await askOnce(this.held, 'expire', () => this.messages.confirm(EXPIRE)))) return;
    // Noted before the change, because `changeIfAvailable` already sorts the lists through `take`
    // before it returns.
    this.expiredHere.push(id);
    await this.changeIfAvailable(id, 'The voucher was not expired.', () => ({ expired: true, forceExpiredDate: new Date() }));
  }

  async printVoucher({ id }: ListedVoucher) {
    // Counting comes before printing: if the voucher is taken or the write fails, no slip comes
    // out. A voucher without a count goes to 1.
    const counted = await this.changeIfAvailable(id, 'The voucher was not printed.', ({ printCount = 0 }) => ({
      printCount: printCount + 1,
    }));
    if (counted) await this.slips.print([counted]);
  }

  /** Goes by the stored voucher, which a till may have taken since the list was read. Gives it back if it was changed. */
  private async changeIfAvailable(id: string, failure: string, changesOf: (stored: Voucher) => Partial<Voucher>) {
    if (this.changing.has(id)) return undefined;
    this.changing.add(id);
    try {
      // The work may run more than once, so it only reads, decides and writes. Toasts and changes
      // to the page wait until it has settled.
      const { voucher, found } = await this.db.transaction(async transaction => {
        const stored = await transaction.get(voucherPath(id));
        if (!stored) throw new Error('The voucher does not exist.');
        const found = stateOf(stored, new Date());
        const changes = found === 'available' ? changesOf(stored) : undefined;
        if (changes) transaction.update(voucherPath(id), changes);
        // Returned even when nothing was changed, so that the list catches up with a voucher that
        // was redeemed elsewhere.
        return { voucher: { ...stored, ...changes, id }, found };
      });
      // Maps over the list as it is now, after the wait, and so keeps vouchers that were added
      // meanwhile.
      this.take(this.vouchers.map(other => (other.id === id ? voucher : other)));
      if (found === 'available') return voucher;
      this.messages.toast(`This voucher has already ${found === 'redeemed' ? 'been redeemed' : 'expired'}.`, { duration: 3500 });
    } catch (error) {
      tellFailure(this.messages, failure, error);
    } finally {
      // Also runs after a failure; otherwise the voucher could not be tried again on this page.
      this.changing.delete(id);
    }
    return undefined;
  }

  /**
   * The one place that replaces the vouchers after the start. Lists and summary are derived from
   * them and must change along with them.
   */
  private take(vouchers: ListedVoucher[]) {
    this.vouchers = vouchers;
    this.lists = listsOf(vouchers, new Date(), this.expiredHere);
    this.summary = summaryOf(this.lists);
  }
}
