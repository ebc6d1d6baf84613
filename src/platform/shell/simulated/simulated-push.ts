/*
 * Plays the phone's half of push messaging. `register` opens a WebSocket to the local cloud, topic
 * changes go there by POST under the same token, and messages from the stream or from the panel
 * meet in `arrive`. That sends them to the waiting list, the tray or `received$`, by the flags in
 * `phone`, which is the shell's own state object and so stays current. Without a cloud address
 * both network paths do nothing and the rest still works.
 */
import { Subject } from 'rxjs';
import { Held } from '../../held';
import type { Enter, LocalNotice, Push, PushChannel, PushMessage } from '../parts';
import type { Journal } from './journal';
import type { Simulation } from './simulated-shell';

const RECONNECT_MS = 1000;

/** The phone's side of the local cloud's push service. */
export class SimulatedPush implements Push {
  readonly registered$ = new Subject<void>();
  readonly registrationErrors$ = new Subject<unknown>();
  readonly received$ = new Subject<PushMessage>();
  readonly tapped$ = new Subject<PushMessage>();

  /** How the next `register` ends. */
  answer: 'granted' | 'refused' | 'error' | 'silent' = 'granted';
  readonly topics = new Set<string>();
  readonly channels = new Map<string, PushChannel>();
  /** Notifications that arrived in the background and were not tapped. */
  tray: PushMessage[] = [];

  private readonly ownToken: string;
  private readonly held = new Held();
  /** Pushes for a phone without network. */
  private readonly waiting: PushMessage[] = [];
  private lastTopicChange: Promise<unknown> = Promise.resolve();

  constructor(
    private readonly simulation: Simulation & { enter: Enter },
    private readonly phone: { paused: boolean; connected: boolean },
    private readonly journal: Journal,
  ) {
    this.ownToken = simulation.pushToken ?? `push-${simulation.deviceId}`;
  }

  /**
   * Only "refused" gives false. "error" reports on `registrationErrors$` and "silent" reports
   * nothing, yet both return true. A second call keeps an open stream and announces the
   * registration again.
   */
  async register() {
    if (this.answer === 'error') this.registrationErrors$.next({ error: 'The push service is not available.' });
    if (this.answer === 'granted') {
      if (!this.held.has('stream')) await this.listen();
      this.simulation.enter(() => this.registered$.next());
    }
    return this.answer !== 'refused';
  }

  async token() {
    return this.ownToken;
  }

  async createChannel(channel: PushChannel) {
    this.channels.set(channel.id, channel);
  }

  subscribe(topic: string) {
    return this.changeTopic(topic, true);
  }

  unsubscribe(topic: string) {
    return this.changeTopic(topic, false);
  }

  async notify({ title, body }: LocalNotice) {
    this.journal.note('notice', `${title}: ${body}`);
  }

  arrive(message: PushMessage) {
    if (!this.phone.connected) return void this.waiting.push(message);
    if (this.phone.paused) this.tray.push(message);
    else this.simulation.enter(() => this.received$.next(message));
    // Comes after the tray has changed, as this entry makes the panel redraw.
    this.journal.note('push', `${message.title}: ${message.body}`);
  }

  deliverWaiting() {
    // The list is emptied first: this also runs when the network goes, and `arrive` then puts each
    // message back. A loop over the live list would never end.
    for (const message of this.waiting.splice(0)) this.arrive(message);
  }

  tap(message: Partial<PushMessage>) {
    this.tray = this.tray.filter(other => other !== message);
    this.simulation.enter(() => this.tapped$.next({ data: {}, ...message }));
    // A tap leaves no journal entry, so the change of the tray is signalled by hand.
    this.journal.changed.next();
  }

  close() {
    this.held.releaseAll();
  }

  private get service() {
    const settings = this.simulation.cloud?.settings;
    return settings?.cloudOrigin && `${settings.cloudOrigin}/push/${settings.servora.projectId}`;
  }

  /** One after the other, so that leaving a topic never overtakes joining it. */
  private changeTopic(topic: string, subscribed: boolean) {
    const change = this.lastTopicChange.then(async () => {
      // Checked when the change gets its turn, not when it was asked for.
      if (!this.phone.connected) throw new Error('The phone has no network.');
      await this.tellCloud(topic, subscribed);
      this.topics[subscribed ? 'add' : 'delete'](topic);
      this.journal.changed.next();
    });
    // The caller still sees a failure through `change`; the queue swallows it, or one refused
    // topic would fail those after it.
    this.lastTopicChange = change.catch(() => undefined);
    return change;
  }

  private async tellCloud(topic: string, subscribed: boolean) {
    if (!this.service) return;
    const bearer = await this.simulation.cloud?.auth.currentUser?.getIdToken();
    const response = await fetch(`${this.service}/topics`, {
      method: 'POST',
      headers: { 'Content-Type': 'application/json', ...(bearer && { Authorization: `Bearer ${bearer}` }) },
      body: JSON.stringify({ token: this.ownToken, topic, subscribed }),
    });
    if (!response.ok) throw new Error(`The push service refused the topic "${topic}" with status ${response.status}.`);
  }

  /** Settles when the first attempt has ended, well or not; the stream is then kept open for good. */
  private async listen() {
    if (!this.service) return;
    const { openSocket = url => new WebSocket(url) } = this.simulation;
    const socket = openSocket(`${this.service.replace(/^http/, 'ws')}/stream?token=${encodeURIComponent(this.ownToken)}`);
    this.held.open('stream', () => () => {
      // Closing on purpose would otherwise start a reconnect.
      socket.onclose = null;
      socket.close();
    });
    socket.onmessage = ({ data }) => this.arrive({ data: {}, ...JSON.parse(String(data)) });
    socket.onclose = () => this.held.after('reconnect', RECONNECT_MS, () => void this.listen());
    // An error settles it too, so `register` does not hang on a cloud that is down; the close that
    // follows brings the next attempt.
    await new Promise(settled => (socket.onopen = socket.onerror = settled));
  }
}
