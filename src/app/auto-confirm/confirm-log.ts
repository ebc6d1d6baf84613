import { inject, Injectable } from '@angular/core';
import { Database, errorText, FailureLog, logPath, serverTime } from '#platform';
import { Messages } from '#ui';
import { GlobalVarService } from '../global-var.service';
import { PushSender } from '../push/push-sender';

/** Nobody watches this device, so what goes wrong is told to the platform's staff. Nothing here fails. */
@Injectable({ providedIn: 'root' })
export class ConfirmLog {
  private readonly gv = inject(GlobalVarService);
  private readonly db = inject(Database);
  private readonly failures = inject(FailureLog);
  private readonly sender = inject(PushSender);
  private readonly messages = inject(Messages);

  listenerFailed(error: Error) {
    return this.recordError('subscribe_autoconfirm_retryWhen', error, 'subscribe_autoconfirm_retryWhen_errorsDataFailed');
  }

  reopened() {
    return this.record('subscribe_autoconfirm_networkReconnect');
  }

  orderRefused(id: string, error: unknown) {
    return this.record('subscribe_autoconfirm_updateRefused', `order/${id}: ${errorText(error)}`);
  }

  /** The re-openings are used up. */
  raiseAlarm(error: Error) {
    const { user, autoorderconfirm, autoorderconfirmTime } = this.gv;
    void this.recordError('subscribe_autoconfirm_retryWhen_catchError', error, 'subscribe_autoconfirm_retryWhen_catchError_errDataFailed');
    const title = `${user?.shopname || 'Unknown Shop'}] AUTOCONFIRM ERROR`;
    const body = `${user?.name || 'No Name'} : to State ${autoorderconfirm}, ${autoorderconfirmTime || 'no time set'}`;
    void this.sender.sendNoti('default', title, body, 'adminnoti');
    if (user?.developer) void this.messages.alert({ message: 'Disconnected autoconfirm. Re-connect now. (dev)' });
    void this.ended('COMPLETE');
  }

  ended(how: 'COMPLETE' | 'ERROR') {
    const { user, OS_VER, appver } = this.gv;
    return this.failures.record('errorAlert', {
      createdDate: serverTime(),
      ver: OS_VER || '-',
      appver: appver || '-',
      shop: user?.shopkey || '-',
      uid: user?.uid || '-',
      errMsg: `autoconfirm subscribe ${how}`,
    });
  }

  private async recordError(func: string, error: Error, funcWithoutData: string) {
    await this.db.add(logPath('autoconfirmErr'), this.entry(func, errorText(error))).catch(() => this.record(funcWithoutData));
  }

  record(func: string, data?: string) {
    return this.failures.record('autoconfirmErr', this.entry(func, data));
  }

  private entry(func: string, data?: string) {
    const { shopname, name, shopkey, uid } = this.gv.user ?? {};
    return {
      shopname: shopname ?? null,
      username: name ?? null,
      func,
      shop: shopkey ?? null,
      uid: uid ?? null,
      createdDate: serverTime(),
      data,
    };
  }
}
