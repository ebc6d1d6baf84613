/*
 * Takes a party from a shop's code to the visitors' register, to the shop's own check-in page or
 * to the menu. ngOnInit reads the route and sets the table, then loads the shop and the remembered
 * guests side by side. The cards in person are what submit checks and store writes; only after
 * that write do the device's list and the user's profile follow. Cards are told apart by identity,
 * as person and savedPerson can share them.
 */
import { Component, DestroyRef, inject, type OnInit } from '@angular/core';
import { ActivatedRoute } from '@angular/router';
import { NavController } from '@ionic/angular/nav-controller';
import { arrowBack, arrowForward, home, logoApple, logoGooglePlaystore } from 'ionicons/icons';
import { AuthDataService, deviceKeys, GlobalVarService, OrderDestination } from '#app';
import { Database, DeviceStorage, environment, Held, Shell, type StorageKey, Timestamp } from '#platform';
import { isUnseen, type Shop, shopAddress, shopPath, ShopStatus, userPath } from '#records';
import { failureNotice, Messages, tellIfQueued, useIcons, whileShown } from '#ui';
import { UiModule } from '#ui/controls';
import { type CheckinGuest, checkinsPath, guestOf, isComplete } from './checkin';

useIcons({ arrowBack, arrowForward, home, logoApple, logoGooglePlaystore });

const HISTORY = deviceKeys.checkininfo as StorageKey<CheckinGuest[]>;
/** A keyboard's last word, or what the browser fills in, may reach its field after the tap. */
const SETTLING_MS = 1000;
/**
 * The pause before filluser looks again whether the first name has been cleared.
 */
const FILL_EVERY_MS = 1500;

type Card = CheckinGuest & { remember?: boolean };

/** Behind a shop's check-in code: a party signs the visitors' register, or goes on to the menu. */
@Component({ selector: 'app-qraccess', imports: [UiModule], templateUrl: './qraccess.page.html', styleUrl: './qraccess.page.scss' })
export class QraccessPage implements OnInit {
  readonly gv = inject(GlobalVarService);
  readonly shell = inject(Shell);
  private readonly route = inject(ActivatedRoute);
  private readonly db = inject(Database);
  private readonly destination = inject(OrderDestination);
  private readonly storage = inject(DeviceStorage);
  private readonly authdata = inject(AuthDataService);
  private readonly messages = inject(Messages);
  private readonly navCtrl = inject(NavController);
  private readonly held = new Held(inject(DestroyRef));

  /**
   * checkin opens the form, and store sets 'submitted' only once the record has been accepted;
   * from then on submit does nothing.
   */
  mode: 'main' | 'checkin' | 'submitted' = 'main';
  key = '';
  tblno = '';
  shop?: Shop;
  loadFailed = false;

  person: Card[] = [guestOf()];
  /** Guests that this device remembers. One who joins the party is that very card, so an edit is remembered too. */
  savedPerson: Card[] = [];
  /**
   * Says that the user's details were filled in once, not that they are still there: isMe also
   * checks the card and its name.
   */
  firstUserIsMe = false;
  submitting = false;
  /**
   * Taken when the page is made and stored as the time of the visit. A page opened at 12:00 and
   * submitted at 12:10 records 12:00.
   */
  readonly timenow = new Date();

  protected readonly fields = [
    { name: 'name', label: 'Full Name *', type: 'text', autocomplete: 'on' },
    { name: 'contact', label: 'Mobile number *', type: 'tel', autocomplete: 'tel-local' },
    { name: 'email', label: 'Email address *', type: 'email', autocomplete: 'email' },
    { name: 'address', label: 'Address *', type: 'text', autocomplete: 'on' },
  ] as const;

  /**
   * False until the shop has loaded and while it is pending; a shop without the setting counts as
   * having it on.
   */
  get servoraCheckin() {
    return !!this.shop && this.shop.status !== ShopStatus.pending && (this.shop.servoraCheckin ?? true);
  }

  /** Anybody can found a shop, and write what he likes, also into its picture. */
  get isTrusted() {
    return !!this.shop && (!isUnseen(this.shop) || this.gv.user?.shopkey === this.key);
  }

  get partyNames() {
    return this.person.map(({ name }) => name).join(', ');
  }

  async ngOnInit() {
    const { paramMap } = this.route.snapshot;
    this.key = paramMap.get('id') ?? '';
    this.tblno = paramMap.get('tblno') ?? '';
    // The link for a whole shop has "no" in place of a table.
    this.destination.choose({ directorderTable: this.tblno === 'no' ? null : this.tblno });
    this.gv.backrouter = `/qr/${encodeURIComponent(this.key)}/${encodeURIComponent(this.tblno)}`;
    this.gv.backtoshophome = true;
    // Not awaited, so a visitor who is not signed in can use the form at once.
    void this.held.latest('user', this.authdata.knownUser()).then(user => user && this.filluser());

    // getdata catches its own errors, so a shop that fails to load does not keep the remembered
    // guests away.
    const [history] = await Promise.all([this.storage.get(HISTORY), this.getdata()]);
    if (Array.isArray(history)) this.savedPerson = history.map(guestOf);
  }

  async getdata() {
    this.loadFailed = false;
    try {
      this.shop = await this.held.latest('shop', this.db.get(shopPath(this.key)));
    } catch (error) {
      console.warn('The shop was not read.', error);
      this.loadFailed = true;
    }
  }

  /** A name that is typed already stays; the user's details come when it has been cleared. */
  filluser() {
    if (this.person[0].name) return this.held.after('fill', FILL_EVERY_MS, () => this.filluser());
    this.person[0] = guestOf(this.gv.user);
    this.firstUserIsMe = true;
  }

  checkin() {
    const link = this.shop?.checkinlink?.trim();
    if (!link) this.mode = 'checkin';
    else if (this.isTrusted && /^https?:\/\//i.test(link)) this.openOutside(link);
    else if (this.isTrusted && /^[\w-]+(\.[\w-]+)+([/?#]|$)/.test(link)) this.openOutside(`https://${link}`);
    else this.presentToast('This check-in link cannot be opened. Please ask our staff.');
  }

  add() {
    this.person.push(guestOf());
  }

  /**
   * A blank card takes the place of the last one, so person[0] exists for the methods that read
   * it.
   */
  removeMember(card: Card) {
    const others = this.person.filter(other => other !== card);
    this.person = others.length ? others : [guestOf()];
  }

  /**
   * Adds a remembered guest, or takes him out if he is in the party. A first card that lacks a
   * name or a mobile number counts as unused and is replaced; otherwise the guest goes to the end.
   */
  historyGuestAdd(entry: Card) {
    const [first] = this.person;
    if (this.person.includes(entry)) this.removeMember(entry);
    else if (first.name && first.contact) this.person.push(entry);
    else this.person[0] = entry;
  }

  /**
   * Only the device forgets the guest; a card that has joined the party stays there.
   */
  removeHistory(entry: Card) {
    this.savedPerson = this.savedPerson.filter(other => other !== entry);
    this.storage.save(HISTORY, this.savedPerson.map(guestOf));
  }

  /**
   * The first card can be removed, replaced or retyped after the user's details went in, so the
   * name must still match too.
   */
  isMe(card: Card) {
    return this.firstUserIsMe && card === this.person[0] && card.name === this.gv.user?.name;
  }

  async submit() {
    if (this.submitting || this.mode === 'submitted') return;
    // Set before the first wait, so a second tap during it returns at once.
    this.submitting = true;
    this.held.release('failure');
    await this.held.wait('submit', SETTLING_MS);
    // The refusal is turned into a notice here, so submitting is always cleared afterwards and the
    // cards stay for another try.
    const failed = (error: unknown) => whileShown(this.held, 'failure', failureNotice(this.messages, 'You are not checked in yet.', error));
    if (this.person.every(isComplete)) await this.store().catch(failed);
    else this.presentToast('Please fill in all of the fields.');
    this.submitting = false;
  }

  gomenu() {
    return this.navCtrl.navigateForward(shopAddress(this.key, this.shop?.name, this.tblno));
  }

  goHome() {
    return this.navCtrl.navigateRoot('/home');
  }

  appdownload() {
    this.openOutside(environment.shareAddress);
  }

  qrrequest() {
    this.openOutside(`mailto:${environment.invoice.contact}`);
  }

  presentToast(message: string, duration = 2500) {
    this.messages.toast(message, { duration });
  }

  private async store() {
    // Copies, so that typing during the write changes neither what is remembered nor what goes
    // into the profile.
    const party = this.person.map(card => ({ ...card }));
    // Must be asked before person is replaced below, since isMe compares the card itself and a
    // copy would fail.
    const isMine = this.isMe(this.person[0]);
    const visit = { checkin: Timestamp.fromDate(this.timenow), shopkey: this.key, shopname: this.shop?.name };
    // If this throws, nothing below runs: the mode, the remembered guests and the profile stay as
    // they were.
    const { outcome } = await this.db.add(checkinsPath, { customer: party.map(guestOf), ...visit });
    tellIfQueued(this.messages, outcome);
    this.person = party;
    this.mode = 'submitted';
    this.rememberGuests(party);
    if (isMine) this.completeProfile(party[0]);
  }

  /**
   * Adds ticked guests whose names are new. The list grows inside the loop, so two cards with one
   * name add one guest. It is saved even when nobody is new, because a remembered card may have
   * been edited.
   */
  private rememberGuests(party: Card[]) {
    for (const card of party) {
      const isKnown = card.name === this.gv.user?.name || this.savedPerson.some(({ name }) => name === card.name);
      if (card.remember && !isKnown) this.savedPerson.push(guestOf(card));
    }
    this.storage.save(HISTORY, this.savedPerson.map(guestOf));
  }

  /**
   * Not awaited: the visit is already stored, and a failure here is only logged.
   */
  private completeProfile({ address, email }: Card) {
    const uid = this.gv.user?.uid;
    if (uid) this.db.update(userPath(uid), { address, email }).catch(error => console.warn('The profile stays as it was.', error));
  }

  private openOutside(address: string) {
    this.shell.outside.openInSystem(address).catch(error => console.warn('The page did not open.', error));
  }
}
