import { afterNextRender, Component, type ElementRef, inject, Injector, type OnDestroy, type OnInit, ViewChild } from '@angular/core';
import { IonSearchbar } from '@ionic/angular/ion-searchbar';
import { NavController } from '@ionic/angular/nav-controller';
import { AuthDataService, GlobalVarService } from '#app';
import { Database, DeviceStorage, Held, Shell } from '#platform';
import { isPlatformStaff } from '#records';
import { type AlertOptions, askOnce, Dialogs, type Field, Messages, type Question } from '#ui';
import { HubView } from './frame/hub-view';
import { Masonry } from './frame/masonry';
import { HubParts } from './frame/parts';
import './icons';
import * as lifecycle from './lifecycle';
import { inMap, type Options, type ShopChanges } from './saving/changes';
import type { SaveGroupName } from './saving/save-groups';
import { WorkingCopy } from './saving/working-copy';
import { ServiceTypeComponent } from './sections/service-type/service-type.component';

/** The settings hub. For a visitor it is the business sign-up, and for somebody without a shop the steps that lead to one. */
@Component({
  selector: 'app-register',
  imports: [HubParts, IonSearchbar, ServiceTypeComponent],
  providers: [HubView, Masonry],
  templateUrl: './register.page.html',
  styleUrl: './register.page.scss',
})
export class RegisterPage implements OnInit, OnDestroy {
  readonly gv = inject(GlobalVarService);
  readonly authdata = inject(AuthDataService);
  readonly db = inject(Database);
  readonly storage = inject(DeviceStorage);
  readonly shell = inject(Shell);
  readonly dialogs = inject(Dialogs);
  readonly nav = inject(NavController);
  readonly injector = inject(Injector);
  readonly messages = inject(Messages).withDefaults({ toast: { duration: 2500 } });
  readonly view = inject(HubView);

  readonly held = new Held();
  /** Its alerts and dialogs. They go when the page is left, or the shop is another. */
  readonly heldInView = new Held();
  copy = new WorkingCopy('', this.db, this.messages);
  /** The shop is known, or that there is none. */
  checked = false;
  searchToggle = false;

  @ViewChild('grid') private grid?: ElementRef<HTMLElement>;
  @ViewChild(IonSearchbar) private searchbar?: IonSearchbar;

  // ---- What the sections show

  /** The shop whose settings are shown. */
  get shopkey() {
    return this.copy.shopkey;
  }

  /** There is a shop to save to. No switch is shown before. */
  get didReady() {
    return !!this.shopkey;
  }

  /** The shop with the changes made here. It is only read: `change` and `save` alter it. */
  get shopoptions() {
    return this.copy.settings();
  }

  get hasFullPos() {
    const { POSTYPE } = this.shopoptions;
    return !!POSTYPE && POSTYPE !== 'basic';
  }

  get hasTablePos() {
    return this.shopoptions.POSTYPE === 'table';
  }

  get isAdmin() {
    return !!this.gv.user?.admin;
  }

  get isDeveloper() {
    return !!this.gv.user?.developer;
  }

  get isPlatformStaff() {
    return isPlatformStaff(this.gv.user);
  }

  get searchKeyword() {
    return this.view.searchKeyword();
  }

  // ---- The frame

  ngOnInit() {
    this.gv.backrouter = '/register';
    void this.view.load();
    this.getdata();
    lifecycle.saveWhenHidden(this);
  }

  ionViewWillLeave() {
    this.heldInView.releaseAll();
    void this.copy.flush();
  }

  ngOnDestroy() {
    this.ionViewWillLeave();
    this.held.releaseAll();
  }

  getdata() {
    lifecycle.getdata(this);
  }

  searchToggler() {
    this.searchToggle = !this.searchToggle;
    if (this.searchToggle) this.searchbarFocus();
    else this.searchChanged('');
  }

  searchbarFocus() {
    this.held.after('focus', 50, () => void this.searchbar?.setFocus());
  }

  searchChanged(keyword: string | null | undefined) {
    this.view.beginSearch(keyword ?? '');
    afterNextRender(() => this.getMatchedKeywordsCount(), { injector: this.injector });
  }

  getMatchedKeywordsCount() {
    const sections = this.grid?.nativeElement.querySelectorAll<HTMLElement>('app-section') ?? [];
    this.view.showMatches(Array.from(sections, section => ({ id: section.dataset['key'], text: section.innerText })));
  }

  presentToast(message: string, duration?: number) {
    this.messages.toast(message, { duration });
  }

  // ---- Asking and saving

  /** One question at a time: `await page.ask(messages => messages.choose({ … }))`. */
  ask<Answer>(question: (messages: Messages) => Question<Answer>) {
    return askOnce(this.heldInView, 'question', () => question(this.messages));
  }

  /** The texts entered under the fields' names, or nothing after "Cancel". */
  async askValues<Name extends string>({ ok, ...alert }: AlertOptions & { fields: Record<Name, Field>; ok: string }) {
    return (await this.ask(messages => messages.form({ ...alert, buttons: ['Cancel', ok] })))?.values;
  }

  /** For switches: shown now, written with the group after its quiet period. */
  change(group: SaveGroupName, changes: ShopChanges) {
    if (this.didReady) this.copy.change(group, changes);
  }

  /** For what was confirmed: written at once. False when it was refused, which has been told. */
  save(changes: ShopChanges, ifStored?: string) {
    return this.copy.save(changes, ifStored);
  }

  // ---- Switches, by save group

  changeOrdertype(changes: ShopChanges) {
    this.change('orderTypes', changes);
  }

  togglePOSoptions(options: Options<'POS_options'>) {
    const { hideClearAfterPayment } = { ...this.shopoptions.POS_options, ...options };
    this.change('posOptions', inMap('POS_options', { ...options, ...(hideClearAfterPayment && { doneAndProcessdone: false }) }));
  }

  toggleCartOption(options: Options<'cart_option'>) {
    this.change('cartOptions', inMap('cart_option', options));
  }

  toggleShopOption(options: Options<'shop_options'>) {
    this.change('shopOptions', inMap('shop_options', options));
  }

  // ---- Sign-up, links, tables and the customer tablet
}
