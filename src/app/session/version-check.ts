import { inject, Injectable } from '@angular/core';
import { Database, environment, Shell } from '#platform';
import { appOptionsPath } from '#records';
import { Messages, type Question } from '#ui';
import { DeviceLock } from '../device-lock';
import { GlobalVarService } from '../global-var.service';

/** Compares the first three numbers. A piece that is no number, as in "Web 9.0.0", is neither lower nor equal. */
export function isBelow(version: string | undefined, other: string | undefined): boolean {
  const [own, wanted] = [version, other].map(text => (text ?? '').split('.').map(piece => parseInt(piece, 10)));
  const differing = [0, 1, 2].find(at => own[at] !== wanted[at]);
  return differing !== undefined && own[differing] < wanted[differing];
}

/** Offers or demands an update of the shell. However often it is asked, one alert shows at a time. */
@Injectable({ providedIn: 'root' })
export class VersionCheck {
  private readonly gv = inject(GlobalVarService);
  private readonly db = inject(Database);
  private readonly shell = inject(Shell);
  private readonly messages = inject(Messages);
  private readonly lock = inject(DeviceLock);

  private minver?: string;
  private offer?: Question<string | undefined>;
  private demanding = false;

  async check() {
    if (!this.shell.native || !this.gv.appver) return;
    try {
      const { minver, lockver } = (await this.db.get(appOptionsPath)) ?? {};
      this.minver = minver;
      // The way to the app's store would lead guests out of a locked device.
      const mayOffer = this.gv.skipver !== minver && !this.lock.screen();
      if (isBelow(this.gv.appver, lockver)) {
        this.gv.updateRequired = true;
        void this.demandUpdate();
      } else if (isBelow(this.gv.appver, minver) && mayOffer) void this.offerUpdate();
    } catch (error) {
      console.warn('The version is checked again at the next resume.', error);
    }
  }

  async offerUpdate() {
    if (this.offer) return;
    this.offer = this.messages.alert({
      subHeader: 'Update avaliable',
      message: 'Use latest version of app.(recommend)',
      buttons: ['Skip', 'Update'],
    });
    const answer = await this.offer;
    this.offer = undefined;
    if (answer === 'Skip' && this.minver) this.gv.skipupdate(this.minver);
    if (answer === 'Update') await this.openStore();
  }

  async demandUpdate() {
    if (this.demanding) return;
    this.demanding = this.gv.appclose = true;
    this.offer?.dismiss();
    await this.messages.alert({
      subHeader: 'Update required',
      message: 'App requires update for new metadata.\nPlease update app now.\nOtherwise app will fail to operate correctly.',
      buttons: ['Update'],
      backdropDismiss: false,
    });
    this.demanding = false;
    await this.openStore();
  }

  private async openStore() {
    const { platform, outside } = this.shell;
    if (platform !== 'web') await outside.openInSystem(platform === 'ios' ? environment.iosStore : environment.androidStore);
  }
}
