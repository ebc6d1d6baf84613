import { DestroyRef, inject, Injectable } from '@angular/core';
import { BehaviorSubject } from 'rxjs';
import { Database, type Doc, Held, keepWatchingDoc } from '#platform';
import { type PrinterSetting, type Shop, type ShopCodes, shopCodesPath, shopPath } from '#records';
import { GlobalVarService } from '../global-var.service';
import { ownPrinterNow } from './own-printer';
import { codesOf, hideOldCodes } from './shop-codes';
import { shopSettings } from './shop-settings';

/** The signed-in person's current shop and its codes, kept live in `gv` and in two streams. */
@Injectable({ providedIn: 'root' })
export class LiveShop {
  private readonly gv = inject(GlobalVarService);
  private readonly db = inject(Database);
  private readonly held = new Held(inject(DestroyRef));
  /** Undefined while it is not known yet; null without a shop. */
  readonly shop$ = new BehaviorSubject<Doc<Shop> | null | undefined>(undefined);
  /** Undefined while they are not known. */
  readonly codes$ = new BehaviorSubject<ShopCodes | undefined>(undefined);
  /** Where the shop in hand comes from. */
  source?: 'last run' | 'cache' | 'server';

  private shopkey?: string | null;
  private storedCodes?: ShopCodes;

  /** Nothing of the shop before stays behind. `lastKnown` stands in until the database answers. */
  follow(shopkey: string | null, lastKnown?: Shop) {
    if (shopkey === this.shopkey) return;
    this.held.releaseAll();
    this.shopkey = shopkey;
    this.storedCodes = undefined;
    this.source = lastKnown && 'last run';
    if (!shopkey) return this.take(null);

    this.take(lastKnown && { id: shopkey, data: lastKnown });
    this.held.open('shop', () =>
      keepWatchingDoc(this.db, shopPath(shopkey), {
        next: (data, { fromCache }) => {
          if (!data && this.shop$.value) return;
          this.source = fromCache ? 'cache' : 'server';
          this.take(data ? { id: shopkey, data } : null);
          if (data && !fromCache)
            hideOldCodes(this.db, shopkey, data).catch(error => console.warn("The shop's codes stay where they are for now.", error));
        },
      }),
    );
    this.held.open('codes', () =>
      keepWatchingDoc(this.db, shopCodesPath(shopkey), {
        next: codes => this.takeCodes(codes ?? {}),
        failed: () => this.takeCodes(undefined),
      }),
    );
  }

  /** Somebody has signed in whose shop is not known yet. */
  expect() {
    this.shopkey = undefined;
    this.take(undefined);
  }

  private take(shop: Doc<Shop> | null | undefined) {
    const printersBefore = this.gv.printer_setting;
    Object.assign(this.gv, shopSettings(shop?.data ?? {}, this.gv.adyID.tid));
    this.followOwnPrinters(printersBefore);
    this.gv.shoptemp = shop ?? null;
    this.shop$.next(shop);
    this.takeCodes(this.storedCodes);
  }

  /** Without its choice, a till would print on all of the shop's printers. */
  private followOwnPrinters(before: PrinterSetting[]) {
    const { gv } = this;
    const [receipt, docket] = [gv.receiptPrintSelected, gv.docketPrintSelected].map(own => ownPrinterNow(own, before, gv.printer_setting));
    if (receipt !== gv.receiptPrintSelected) gv.save_receiptPrint((gv.receiptPrintSelected = receipt));
    if (docket !== gv.docketPrintSelected) gv.saveDocketPrint((gv.docketPrintSelected = docket));
  }

  private takeCodes(stored: ShopCodes | undefined) {
    this.storedCodes = stored;
    // The copy from the last run has had its codes taken out, and would pass for a shop without any.
    const shop = this.source === 'last run' ? undefined : this.shop$.value;
    this.codes$.next(shop && stored ? codesOf(shop.data, stored) : undefined);
  }
}
