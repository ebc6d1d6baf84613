import { inject, Injectable } from '@angular/core';
import { type Account, Database, type DeviceInfo, type Doc, serverTime, Shell, type WriteOutcome } from '#platform';
import { type Changes, type Merged, type Shop, userPath, type UserProfile } from '#records';
import { GlobalVarService } from '../global-var.service';
import { ServerTimeService } from '../server-time.service';
import { type EntryChanges, entryChanges } from './shop-entry';

/** What the session itself writes to `user/{uid}`. No screen waits for it, and a failure is only logged. */
@Injectable({ providedIn: 'root' })
export class UserDocument {
  private readonly gv = inject(GlobalVarService);
  private readonly db = inject(Database);
  private readonly shell = inject(Shell);
  private readonly servertime = inject(ServerTimeService);

  private device?: DeviceInfo;
  private deviceRefreshed = false;
  /** Writes under way or refused. A refusal puts the document back as it was, which would ask for the same write again. */
  private readonly tried = new Set<string>();

  /** Never fails. */
  async readDevice() {
    try {
      this.gv.appver = await this.shell.app.version();
      this.device = await this.shell.device.info();
    } catch (error) {
      return console.warn('The device did not describe itself.', error);
    }
    if (!this.shell.native) return;
    this.gv.OS_MODEL = this.device.model;
    this.gv.OS_VER = this.device.osVersion;
    this.gv.OS_PLATFORM = this.device.platform;
  }

  /** A merge, because a sign-up may be writing its own fields at the same moment. */
  create({ uid, phoneNumber }: Account) {
    const { platform, model } = this.device ?? {};
    const ver = this.shell.native ? this.gv.appver : 'web';
    void this.write('merge', uid, { contact: phoneNumber ?? undefined, createdDate: serverTime(), ver, platform, model });
  }

  /** Once a run; in the shell only when something has changed. */
  refreshDevice(uid: string, stored: UserProfile) {
    if (this.deviceRefreshed) return;
    this.deviceRefreshed = true;
    const { launchId } = this.shell.device;
    const fields = { ver: this.gv.appver, platform: this.shell.platform, model: this.device?.model };
    const same = fields.ver === stored.ver && fields.platform === stored.platform && fields.model === stored.model;
    if (this.shell.native && same && (!launchId || launchId === stored.deviceId)) return;
    const lastTimezone = this.servertime.getUserTimezone();
    void this.write('update', uid, { ...fields, deviceId: launchId ?? null, lastConnect: serverTime(), lastTimezone });
  }

  /** The list is written whole, and the shop's owner may be changing it just now: so it is read again, in a transaction. */
  keepInStep(uid: string, changes: EntryChanges, shop: Doc<Shop>) {
    if (!changes.shoplist) return void this.write('update', uid, changes);
    void this.tryOnce([uid, changes], () =>
      this.db.transaction(async transaction => {
        const stored = await transaction.get(userPath(uid));
        const needed = stored?.shopkey === shop.id && entryChanges(stored, shop.data);
        if (needed) transaction.update(userPath(uid), needed);
        return 'stored' as const;
      }),
    );
  }

  /** The next sign-in tries again what was refused. */
  forgetRefusals() {
    this.tried.clear();
  }

  private write(how: 'merge' | 'update', uid: string, fields: Merged<UserProfile> & Changes<UserProfile>) {
    return this.tryOnce([uid, fields], () => this.db[how](userPath(uid), fields));
  }

  private async tryOnce(what: unknown, write: () => Promise<WriteOutcome>) {
    const attempt = JSON.stringify(what);
    if (this.tried.has(attempt)) return;
    this.tried.add(attempt);
    try {
      if ((await write()) === 'stored') this.tried.delete(attempt);
    } catch (error) {
      console.warn('The user document was not written.', error);
    }
  }
}
