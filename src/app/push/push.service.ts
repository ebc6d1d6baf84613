import { DestroyRef, inject, Injectable } from '@angular/core';
import { CloudFunctions, Held, type PushChannel, Shell } from '#platform';
import { CHANNEL_SOUNDS } from '#records/push-channels';
import { Messages } from '#ui';
import { GlobalVarService } from '../global-var.service';
import { personalTopics } from '../session/topics';
import { PushReactions } from './push-reactions';
import { PushSender } from './push-sender';

const CHANNELS = Object.entries(CHANNEL_SOUNDS).map(([id, sound]): PushChannel => ({ id, name: id, sound, importance: 5 }));

/** Every device holds these. */
const COMMON_TOPICS = ['ios', 'android', 'all'];

/** Registers the phone shell for pushes and keeps it on the right topics. In a browser it does nothing. */
@Injectable({ providedIn: 'root' })
export class PushService {
  private readonly gv = inject(GlobalVarService);
  private readonly shell = inject(Shell);
  private readonly functions = inject(CloudFunctions);
  private readonly messages = inject(Messages);
  private readonly reactions = inject(PushReactions);
  readonly sender = inject(PushSender);
  private readonly held = new Held(inject(DestroyRef));

  /** The topics that were wanted when they were last joined; absent before a registration. One left by hand stays left. */
  private joined?: string[];

  /** A second call registers again, and replaces the handlers of the first. */
  async initnotification() {
    if (!this.shell.native) return;
    const { push } = this.shell;
    this.held.open('registered', () => push.registered$.subscribe(() => void this.registered()));
    this.held.open('errors', () =>
      push.registrationErrors$.subscribe(error => void this.messages.alert({ message: `Error on registration: ${JSON.stringify(error)}` })),
    );
    this.held.open('received', () => push.received$.subscribe(message => this.reactions.received(message)));
    this.held.open('tapped', () => push.tapped$.subscribe(message => this.reactions.tapped(message)));
    if (!(await push.register())) console.debug('This device does not allow notifications.');
  }

  async scribefcm(topic: string) {
    if (this.shell.native) await this.shell.push.subscribe(topic).catch(error => console.warn(`"${topic}" was not joined.`, error));
  }

  async clearfcm(topic: string) {
    if (this.shell.native) await this.shell.push.unsubscribe(topic).catch(error => console.warn(`"${topic}" was not left.`, error));
  }

  /** After a change of shop or rights. The session leaves the former topics itself. */
  async joinNewTopics() {
    const before = this.joined;
    if (!before) return;
    this.joined = this.gv.user ? [...personalTopics(this.gv.user), ...this.gv.get_notireject()] : [];
    await Promise.all(this.joined.filter(topic => !before.includes(topic)).map(topic => this.scribefcm(topic)));
  }

  private async registered() {
    const { push, platform } = this.shell;
    if (platform === 'android')
      for (const channel of CHANNELS) push.createChannel(channel).catch(error => console.warn(`No channel "${channel.id}".`, error));
    if (this.gv.user?.shopkey) this.messages.toast('Order notification activated.', { duration: 2500 });
    this.joined = [];
    await this.joinNewTopics();
    await this.leaveStrayTopics().catch(error => console.warn('The topics of this device were not checked.', error));
  }

  /** Those of an earlier person or shop, which the device could not leave at the time. */
  private async leaveStrayTopics() {
    const fcmToken = await this.shell.push.token();
    if (!fcmToken) return;
    this.gv.setpushtoken(fcmToken);
    const answer = await this.functions.get<{ rel?: { topics?: object } }>('/getNotiToken', { fcmToken });
    const wanted = [...COMMON_TOPICS, ...this.gv.get_subscribe_notilist(), ...this.gv.get_notireject()];
    const strays = Object.keys(answer?.rel?.topics ?? {}).filter(topic => !wanted.includes(topic));
    await Promise.all(strays.map(topic => this.clearfcm(topic)));
  }
}
