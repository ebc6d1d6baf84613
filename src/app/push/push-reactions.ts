import { inject, Injectable } from '@angular/core';
import { Router } from '@angular/router';
import { Held, type PushMessage, Shell } from '#platform';
import { Messages } from '#ui';
import { DeviceLock } from '../device-lock';
import { GlobalVarService } from '../global-var.service';

const BOARD = '/orderrecords';
const CUSTOMER_TABLET = '/orderrecords/clienttablet';
const REWARD_SCREEN = '/loyalty-screen';
const SOUND_DELAY_MS = 500;
const LOCAL_NOTICE_DELAY_MS = 800;

interface Lead {
  text: string;
  address?: string;
}

const ADMINISTRATORS_NEWS = new Map<string | undefined, Required<Lead>>([
  ['newuser', { text: 'New user joined!', address: '/user' }],
  ['newshop', { text: 'New shop registered!', address: '/business' }],
]);

const AFTER_A_TAP = new Map<string | undefined, Lead>([
  ['neworder', { text: 'New order received!!', address: BOARD }],
  ['shopreview', { text: 'New review posted. Check your restaurant > review' }],
  ['driverreview', { text: 'New review posted. Check driver main > review!!' }],
]);

/** What the open app does when a push arrives or a notification is tapped. */
@Injectable({ providedIn: 'root' })
export class PushReactions {
  private readonly gv = inject(GlobalVarService);
  private readonly shell = inject(Shell);
  private readonly messages = inject(Messages);
  private readonly router = inject(Router);
  private readonly lock = inject(DeviceLock);

  /** The sound and timers of the urgent alert. While there are any, further urgent messages are dropped. */
  private ringing?: Held;
  private orderAlert?: { dismiss(): void };
  private readonly held = new Held();

  received(message: PushMessage) {
    const { type, orderkey } = message.data;
    // It names the beginning of the order's id.
    if (type === 'neworder' && orderkey && [...this.gv.keyedIn].some(id => id.startsWith(orderkey))) return;
    // What staff are told is not for the guests in front of a locked device or of the reward screen.
    if (this.lock.screen() && type !== 'customercall') return;
    if (this.gv.currentScreenUrl === REWARD_SCREEN) return;
    const news = this.administratorsNews(type);
    if (type === 'neworder' || type === 'important') void this.foregroundNoti_urgent(message);
    else if (type === 'customercall') this.foregroundNoti_customercall();
    else if (type === 'soundcheck') this.notifyAgain(message, message.sound);
    else if (news) void this.presentToastAdmin(news.text, news.address);
    else this.foregroundNoti_toastonly(message);
  }

  tapped({ data: { type } }: PushMessage) {
    const lead = AFTER_A_TAP.get(type) ?? this.administratorsNews(type);
    if (!lead || this.lock.screen()) return;
    this.messages.toast(lead.text, { duration: 2500 });
    if (lead.address) void this.router.navigate([lead.address]);
  }

  async foregroundNoti_urgent({ title, body, data }: PushMessage) {
    if (this.ringing || this.gv.currentScreenUrl === CUSTOMER_TABLET || this.boardRingsItself()) return;
    const ringing = (this.ringing = new Held());
    const silence = () => {
      ringing.releaseAll();
      if (this.ringing === ringing) this.ringing = undefined;
    };
    const sound = this.shell.platform === 'ios' ? 'rush.wav' : 'rush.mp3';
    ringing.after('start', SOUND_DELAY_MS, () => ringing.open('sound', () => this.shell.sounds.play(sound, { loop: true })));
    if (this.gv.stopnotisound_sec) ringing.after('end', this.gv.stopnotisound_sec * 1000, silence);

    const important = data.type === 'important';
    const wording = important ? { buttons: ['Ok'] } : { message: 'Please check it on order manage.', buttons: ['OK'] };
    // Left to pile up, a night's orders would be hundreds of alerts to tap away. A notice stays until it is read.
    if (!important) this.orderAlert?.dismiss();
    const alert = this.messages.alert({ header: title, subHeader: body, ...wording });
    if (!important) this.orderAlert = alert;
    await alert;
    silence();
  }

  foregroundNoti_customercall() {
    if (this.gv.currentScreenUrl === CUSTOMER_TABLET && !this.gv.user?.admin) return;
    this.held.after('call', SOUND_DELAY_MS, () => this.shell.sounds.play('client_call.mp3'));
  }

  foregroundNoti_toastonly(message: PushMessage) {
    if (this.shell.platform === 'ios') this.notifyAgain(message);
    else this.messages.toast(`[${message.title ?? ''}]\n${message.body ?? ''}`, { position: 'top', duration: 6000, button: 'OK' });
  }

  async presentToastAdmin(message: string, address: string) {
    if (await this.messages.toast(message, { duration: 3500, button: 'Check' }).closed) await this.router.navigate([address]);
  }

  ngOnDestroy() {
    this.held.releaseAll();
    this.ringing?.releaseAll();
  }

  /** The system neither shows nor sounds a push while the app is in front. */
  private notifyAgain({ title = '', body = '' }: PushMessage, sound = 'default') {
    this.shell.push
      .notify({ id: 1, title, body, at: new Date(Date.now() + LOCAL_NOTICE_DELAY_MS), sound })
      .catch(error => console.warn('The notice was not shown.', error));
  }

  private administratorsNews(type: string | undefined) {
    return this.gv.user?.admin ? ADMINISTRATORS_NEWS.get(type) : undefined;
  }

  private boardRingsItself() {
    const { currentScreenUrl, boardShowsToday, shoptemp } = this.gv;
    const options = shoptemp?.data.POS_options;
    return currentScreenUrl === BOARD && boardShowsToday && !!options?.big_customerorder_noti && options.big_noti_disabled_sound !== false;
  }
}
