import { inject, Injectable } from '@angular/core';
import { CloudFunctions, Database } from '#platform';
import { isInDate, type PaidEntry, type Voucher, voucherPath, type VoucherRefusal, voucherRefusal, vouchersPath } from '#records';

type Usage = Pick<PaidEntry, 'received' | 'usageKey'> & { id: string };

export class VoucherRefused extends Error {
  constructor(
    readonly error: VoucherRefusal,
    /** The one that was not taken. */
    readonly usage?: Usage,
  ) {
    super(`The voucher cannot be taken: ${error}.`);
  }
}

export type FoundVoucher = Voucher & { id: string };

/** Finds vouchers and marks them as used. Both need the server. */
@Injectable({ providedIn: 'root' })
export class VoucherService {
  private readonly db = inject(Database);
  private readonly functions = inject(CloudFunctions);

  /** Fails with `VoucherRefused`; one that is past its date counts as not found. */
  async validVoucher(code: string, shopkey: string): Promise<{ doc: FoundVoucher }> {
    const own = await this.db.list(
      {
        collection: vouchersPath,
        where: [
          ['code', '==', code],
          ['shopkey', '==', shopkey],
        ],
      },
      { serverOnly: true },
    );
    const found = own.find(({ data }) => isInDate(data, new Date()));
    if (!found) throw new VoucherRefused((own.length ? null : await this.refusalElsewhere(code, shopkey)) ?? 'NOT_EXIST_VOUCHER');
    const refusal = voucherRefusal(found.data, shopkey);
    if (refusal) throw new VoucherRefused(refusal);
    return { doc: { ...found.data, id: found.id } };
  }

  /** Marks all as used, or none and fails with `VoucherRefused`. Repeated with the same `usageKey`, it does nothing more. */
  async updateUsage(usages: Usage[]) {
    if (!usages.length) return;
    await this.db.transaction(async transaction => {
      const stored = await Promise.all(usages.map(({ id }) => transaction.get(voucherPath(id))));
      usages.forEach((usage, at) => {
        const { id, received, usageKey } = usage;
        const voucher = stored[at];
        if (usageKey && voucher?.usageKey === usageKey) return;
        // Two tills may have put it on the bill at the same moment.
        const isTwice = usages.findIndex(other => other.id === id) < at;
        const refusal = isTwice ? 'USED' : voucherRefusal(voucher, voucher?.shopkey ?? '');
        if (refusal) throw new VoucherRefused(refusal, usage);
        transaction.update(voucherPath(id), { used: true, usedDate: new Date(), received, usageKey });
      });
    });
  }

  private refusalElsewhere(code: string, shopkey: string) {
    return this.functions.call<{ error: VoucherRefusal | null }>('checkVoucher', { code, shopkey }).then(
      ({ error }) => error,
      () => null,
    );
  }
}
