import { inject, Injectable } from '@angular/core';
import { deviceKeys } from '#app';
import { CloudFunctions, DeviceStorage, errorCode, type StorageKey } from '#platform';
import type { Order } from '#records';
import { hadTooManyTries, TOO_MANY_TRIES } from '#ui';
import { TableSessions } from './table-sessions';

interface CodeAnswer {
  ok: boolean;
  /** Since when the code is valid, in milliseconds, and the key of the table's shared cart, as far as they are known. */
  since?: number;
  cartKey?: number;
  /** Opens the table's orders for the whole sitting, also when staff renew the code. */
  pass?: string;
}

/** The code that was checked last, with the pass if it was right. */
const CHECKED: StorageKey<{ code: string; pass?: string }> = { name: 'tablePass' };

/** Of the guest's own orders one is enough to tell where he sits, and the latest are still there. */
const MOST_SHOWN = 3;

export const lacksOrderCode = (error: unknown) => !!errorCode(error)?.endsWith('permission-denied');

/** What a table has ordered, for its guests. Where tables have codes, they must have entered theirs or have ordered there. */
@Injectable({ providedIn: 'root' })
export class TableOrders {
  private readonly functions = inject(CloudFunctions);
  private readonly storage = inject(DeviceStorage);
  private readonly sessions = inject(TableSessions);

  /** A right code is kept, also for the cart. */
  async checkCode(shopkey: string, tableno: number, code: string): Promise<CodeAnswer> {
    const pass = (await this.storage.get(CHECKED))?.pass;
    const answer = await this.functions.call<CodeAnswer>('checkPasscode', { shopkey, tableno, code, pass });
    if (answer.ok) this.storage.save(deviceKeys.ordercode, { shopid: shopkey, code });
    if (answer.pass) this.storage.save(CHECKED, { code, pass: answer.pass });
    return answer;
  }

  /** For a question that staff or guests answer: why the code could not be checked, if it could not. */
  async isOrderCode(shopkey: string, tableno: number, code: string): Promise<boolean | string> {
    try {
      return (await this.checkCode(shopkey, tableno, code)).ok;
    } catch (error) {
      return hadTooManyTries(error) ? TOO_MANY_TRIES : 'The code could not be checked. Check the connection.';
    }
  }

  async rememberedCode(shopkey: string): Promise<string | undefined> {
    const stored = await this.storage.get(deviceKeys.ordercode);
    return stored?.shopid === shopkey ? stored.code : undefined;
  }

  /** Since a moment (ms), newest first. Who has ordered is not told. */
  async since(shopkey: string, tableno: number, since: number): Promise<Order[]> {
    const ask = async () => {
      const [checked, session] = await Promise.all([this.storage.get(CHECKED), this.sessions.of(shopkey)]);
      const own = session?.orderkeyArr?.slice(-MOST_SHOWN);
      return this.functions.call<Order[]>('tableOrders', { shopkey, tableno, since, pass: checked?.pass, own });
    };
    try {
      return await ask();
    } catch (error) {
      if (!lacksOrderCode(error) || !(await this.opensByLink(shopkey, tableno))) throw error;
      return ask();
    }
  }

  /** A printed link brings a code that nobody has checked. Once is enough: wrong ones keep the whole table from ordering. */
  private async opensByLink(shopkey: string, tableno: number): Promise<boolean> {
    const [code, checked] = await Promise.all([this.rememberedCode(shopkey), this.storage.get(CHECKED)]);
    if (!code || code === checked?.code) return false;
    const answer = await this.checkCode(shopkey, tableno, code).catch(() => undefined);
    if (answer?.ok === false) this.storage.save(CHECKED, { code });
    return !!answer?.ok;
  }
}
