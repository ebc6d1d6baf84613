import { Injectable } from '@angular/core';
import { CloudFunctions, Database } from '#platform';
import { groupHistoryPath, type LoyaltyHistoryEntry } from '#records';

type Given = string | null | undefined;

/** Reward points. A shop reads its own part of its group's history; members' records are the functions' alone. */
@Injectable({ providedIn: 'root' })
export class LoyaltyService {
  constructor(
    private readonly db: Database,
    private readonly functions: CloudFunctions,
  ) {}

  /** An earning or cancellation for this payment, if there is one. */
  async findTransactionByPspReference(shopGroupId: Given, shopKey: Given, pspReference: Given): Promise<LoyaltyHistoryEntry | null> {
    if (!shopGroupId || !shopKey || !pspReference) return null;
    const [found] = await this.db.list({
      collection: groupHistoryPath(shopGroupId),
      where: [
        ['pspReference', '==', pspReference],
        ['shopKey', '==', shopKey],
      ],
      limit: 1,
    });
    return found?.data ?? null;
  }

  /** `totalPayable` is what one refund gave back. A payment that earned nothing is left alone. */
  async cancelPoints(shopGroupId: Given, shopKey: Given, totalPayable: number, source: string, pspReference: Given, details?: string) {
    if (!shopGroupId || !shopKey || !pspReference) return;
    const request = { id: this.db.newId(), shopGroupId, shopKey, totalPayable, source, pspReference, details };
    const cancel = () => this.functions.call('cancelPoints', request);
    await cancel().catch(cancel);
  }
}
