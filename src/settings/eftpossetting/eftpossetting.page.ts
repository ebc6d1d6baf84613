/*
 * Shows two switches for receipt printing, bound to the settings object that GlobalVarService
 * holds. Each change is merged into that object and handed to `setTyroSetting`, with no save
 * button or draft in between.
 */
import { Component, inject } from '@angular/core';
import { GlobalVarService } from '#app';
import { Dialogs } from '#ui';
import { UiModule } from '#ui/controls';

/** Which of a Tyro terminal's receipts this device prints. A change holds at once. */
@Component({
  selector: 'app-eftpossetting',
  imports: [UiModule],
  template: `
    <app-modal-header heading="EFTPOS Print Setting" (closed)="close()" />

    <main>
      <ion-list inset>
        <ion-item>
          <ion-toggle [checked]="gv.tyrosetting.integratedReceipt" (ionChange)="toggleIntegratedReceipt($event.detail.checked)">
            <div class="sv-wrap">
              Integrated Receipts
              <div class="sv-help">SERVORA POS handles EFTPOS receipt printing.</div>
            </div>
          </ion-toggle>
        </ion-item>
        <ion-item>
          <ion-toggle [checked]="gv.tyrosetting.merchantCopy" (ionChange)="toggleMerchantCopy($event.detail.checked)"
            >Print Merchant copy</ion-toggle
          >
        </ion-item>
      </ion-list>
      <p class="sv-help">SERVORA VERSION : 7.0.0</p>
    </main>
  `,
  styles: `
    main {
      flex: 1;
      overflow-y: auto;
      background: var(--sv-ground);
    }
    p {
      padding-bottom: var(--sv-16);
      text-align: center;
    }
  `,
})
export class EftpossettingPage {
  readonly gv = inject(GlobalVarService);
  private readonly dialogs = inject(Dialogs);

  /**
   * `Object.assign` changes the shared object itself and returns it, so the other switch keeps its
   * value: with `merchantCopy` true, turning this one on passes both as true.
   */
  toggleIntegratedReceipt(integratedReceipt: boolean) {
    this.gv.setTyroSetting(Object.assign(this.gv.tyrosetting, { integratedReceipt }));
  }

  toggleMerchantCopy(merchantCopy: boolean) {
    this.gv.setTyroSetting(Object.assign(this.gv.tyrosetting, { merchantCopy }));
  }

  /**
   * The page can be reached by its route or as a modal, so Dialogs gets both the page and a path
   * to leave for.
   */
  close() {
    return this.dialogs.leave(this, '/register');
  }
}
