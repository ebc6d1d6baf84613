import { inject, Injectable } from '@angular/core';
import { GlobalVarService } from '#app';
import { CloudFunctions, Database, within } from '#platform';
import { entriesOfPayment, type LoyaltyHistoryEntry, type MemberBalance, normalisePhone } from '#records';

type Given = string | null | undefined;

type NumberCheck = { valid: true; message: 'Registered' | 'Old User'; loyaltyId: string } | { valid: false; message: string };

/** The buttons are off while a call runs, so a line that has died must not hold them for long. Every call may be repeated. */
const ANSWER_MS = 15_000;

class WrongNumber extends Error {}

/** Reward points. A shop reads its own part of its group's history; members' records are the functions' alone. */
@Injectable({ providedIn: 'root' })
export class LoyaltyService {
  private readonly db = inject(Database);
  private readonly functions = inject(CloudFunctions);
  private readonly gv = inject(GlobalVarService);

  /** "0400-000-000" as "+61400000000". Fails, in words for the customer, unless it is a mobile number. */
  formatPhoneNumber(phone: Given): string {
    const digits = (phone ?? '').replaceAll('-', '');
    if (!/^\d{10}$/.test(digits)) throw new WrongNumber('Please enter a valid phone number.');
    if (!digits.startsWith('04')) throw new WrongNumber('Please enter a valid phone number, starting with 04');
    return normalisePhone(digits);
  }

  /** An earning or cancellation for this payment, if there is one. Fails without an answer: the device's cache may not know of it yet. */
  async findTransactionByPspReference(shopGroupId: Given, shopKey: Given, pspReference: Given): Promise<LoyaltyHistoryEntry | null> {
    if (!shopGroupId || !shopKey || !pspReference) return null;
    const [found] = await this.db.list({ ...entriesOfPayment(shopGroupId, shopKey, pspReference), limit: 1 }, { serverOnly: true });
    return found?.data ?? null;
  }

  /** Finds the number's member, or makes one. Never fails. */
  async checkNumber(phone: Given): Promise<NumberCheck> {
    try {
      const phoneNumber = this.formatPhoneNumber(phone);
      const { loyaltyId, isNew } = await this.call<{ loyaltyId: string; isNew: boolean }>('checkPointsNumber', { phoneNumber });
      return { valid: true, message: isNew ? 'Registered' : 'Old User', loyaltyId };
    } catch (error) {
      if (error instanceof WrongNumber) return { valid: false, message: error.message };
      console.warn('loyalty Error:', error);
      return { valid: false, message: 'uncaught error' };
    }
  }

  /** Null until the member has earned in the group. */
  async getLoyaltyByShopGroup(loyaltyId: string, shopGroupId: string): Promise<MemberBalance | null> {
    const request = { loyaltyId, shopGroupId, shopKey: this.gv.user?.shopkey };
    return (await this.call<{ balance: MemberBalance | null }>('readPoints', request)).balance;
  }

  /** A payment earns once, however often and from however many devices this is asked. */
  async addPoints(
    shopGroupId: string,
    shopKey: string,
    totalPayable: number | string,
    source: string,
    pspReference: string,
    phoneNumber: string,
    loyaltyId: string,
    details?: string,
  ) {
    await this.call('addPoints', { shopGroupId, shopKey, totalPayable, source, pspReference, phoneNumber, loyaltyId, details });
  }

  /** `totalPayable` is what one refund gave back. A payment that earned nothing is left alone. */
  async cancelPoints(shopGroupId: Given, shopKey: Given, totalPayable: number, source: string, pspReference: Given, details?: string) {
    if (!shopGroupId || !shopKey || !pspReference) return;
    const request = { id: this.db.newId(), shopGroupId, shopKey, totalPayable, source, pspReference, details };
    const cancel = () => this.call('cancelPoints', request);
    await cancel().catch(cancel);
  }

  private call<T>(name: string, request: object) {
    return within(ANSWER_MS, this.functions.call<T>(name, request));
  }
}
