import { inject, Injectable } from '@angular/core';
import { GlobalVarService } from '#app';
import { environment } from '#platform';
import { Eftpos, type PosProductInfo, type TransactionResult } from '#platform/payments';
import { Messages, rich } from '#ui';
import { clientOnDemand } from './client-on-demand';

const PAIRING_MS = 20_000;

/** The device's link to a Tyro EFTPOS terminal. Purchases, refunds and reports are asked of `iclient` directly. */
@Injectable({ providedIn: 'root' })
export class TyroService {
  private readonly gv = inject(GlobalVarService);
  private readonly eftpos = inject(Eftpos);
  private readonly messages = inject(Messages);
  readonly apiKey = environment.payments.eftposKey;
  readonly iclient = clientOnDemand(() => this.eftpos.createClient(this.apiKey, this.posProductInfo));
  /** What the last successful pairing gave. */
  integrationKey?: string;

  get posProductInfo(): PosProductInfo {
    return {
      posProductVendor: 'SERVORA',
      posProductName: 'SERVORA POS',
      posProductVersion: this.gv.appver || 'Web Ver latest',
      siteReference: this.gv.user?.shopkey,
    };
  }

  /** Pairs with the terminal that `gv.tyroID` names. */
  pair() {
    const { gv, messages } = this;
    const { mid, tid } = gv.tyroID;
    const giveUpAt = Date.now() + PAIRING_MS;
    let indicator = messages.loading('Paring...', { duration: PAIRING_MS });

    this.iclient.pairTerminal(mid ?? '', tid ?? '', ({ status, message, integrationKey }) => {
      if (status !== 'success' && status !== 'failure') {
        const duration = giveUpAt - Date.now();
        if (!message || duration <= 0) return;
        indicator.dismiss();
        indicator = messages.loading(message, { duration });
        return;
      }

      indicator.dismiss();
      if (status === 'failure') return this.tell('Failed', message || 'Failed the paring request.');
      this.integrationKey = integrationKey;
      gv.tyroID = { mid, tid, integrationKey: integrationKey ?? null };
      gv.saveTyroID();
      this.tell('Success', 'Paring has done.');
    });
  }

  disconnectTyro() {
    this.gv.tyroID = { mid: null, tid: null, integrationKey: null };
    this.gv.saveTyroID();
  }

  formatReceipt(receipt: string) {
    return rich`<pre>${receipt}</pre>`.html.replaceAll('<br>', '\n');
  }

  formatResult({ result, cardType, transactionReference, authorisationCode, issuerActionCode }: TransactionResult) {
    const details = {
      'Card type': cardType,
      'Trans ref': transactionReference,
      'Auth code': authorisationCode,
      'Action code': issuerActionCode,
    };
    const lines = [['Result', result], ...Object.entries(details).filter(([, value]) => value)];
    return lines.map(([label, value]) => rich`<div>${label}: ${value}</div>`.html).join('');
  }

  private tell(header: string, message: string) {
    void this.messages.alert({ header, message, buttons: ['Close'] });
  }
}
