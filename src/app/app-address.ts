import { Injectable } from '@angular/core';
import { CloudFunctions, environment, unlessSilent } from '#platform';
import { Messages } from '#ui';

const isThisComputer = (origin: string) => /^(localhost|.+\.localhost|127\..+|\[::1\])$/.test(new URL(origin).hostname);

/** How other devices reach the app. All codes and links that leave this screen begin with it. */
@Injectable({ providedIn: 'root' })
export class AppAddress {
  private hasWarned = false;

  constructor(
    private readonly functions: CloudFunctions,
    private readonly messages: Messages,
  ) {}

  /** Some browsers copy only at the tap itself, so whoever copies a link asks for this beforehand. */
  async origin(): Promise<string> {
    const own = environment.appWebOrigin;
    // A hosted app is built with the address that its operator has chosen.
    if (!environment.cloudOrigin) return own;
    const asking = this.functions.get<{ origin: string; isChosen: boolean }>('/getWebOrigin').catch(() => undefined);
    const told = await unlessSilent(asking);
    return told && (told.isChosen || isThisComputer(own)) ? told.origin : own;
  }

  /** For a code that phones are to scan. Before the first one, people are told if no phone can open it. */
  async originForCodes(): Promise<string> {
    const origin = await this.origin();
    if (isThisComputer(origin) && !this.hasWarned) {
      this.hasWarned = true;
      await this.messages.alert({
        header: 'Phones cannot open this code',
        message: 'Only this computer can connect. If the cloud is started with HOST=0.0.0.0, phones on its network can too.',
      });
    }
    return origin;
  }
}
