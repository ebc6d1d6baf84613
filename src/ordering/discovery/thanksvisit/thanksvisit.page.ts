import { Component, DestroyRef, inject, Input, type OnInit } from '@angular/core';
import { ActivatedRoute } from '@angular/router';
import { IonButton } from '@ionic/angular/ion-button';
import { IonContent } from '@ionic/angular/ion-content';
import { IonIcon } from '@ionic/angular/ion-icon';
import { NavController } from '@ionic/angular/nav-controller';
import { bagHandle, logoApple, logoGooglePlaystore } from 'ionicons/icons';
import { GlobalVarService } from '#app';
import { TableOrders, TableSessions, visitStateOf } from '#ordering/table-session';
import { Database, environment, Held, Shell } from '#platform';
import { qrAddress, type Shop, shopAddress, shopPath, tableNumber, type TableOrderSession } from '#records';
import { askOnce, Messages, PictureDirective, useIcons } from '#ui';
import { askPasscode } from '#ui/passcode';

useIcons({ bagHandle, logoApple, logoGooglePlaystore });

const CHECK_EVERY_MS = 60_000;

/** Takes the menu's place once a visit to a table is over, until the table is free to order from again. */
@Component({
  selector: 'app-thanksvisit',
  imports: [IonButton, IonContent, IonIcon, PictureDirective],
  templateUrl: './thanksvisit.page.html',
  styleUrl: './thanksvisit.page.scss',
})
export class ThanksvisitPage implements OnInit {
  @Input() shopdata?: Shop;
  private readonly activatedRoute = inject(ActivatedRoute);
  private readonly navCtrl = inject(NavController);
  readonly gv = inject(GlobalVarService);
  private readonly db = inject(Database);
  private readonly tableOrders = inject(TableOrders);
  private readonly sessions = inject(TableSessions);
  readonly shell = inject(Shell);
  private readonly messages = inject(Messages);
  private readonly held = new Held(inject(DestroyRef));

  key = '';

  protected readonly features = ['Point of Sales', 'Table management', 'Table Booking', 'QR Table Order', 'Online Order', 'Customer Order'];

  ngOnInit() {
    this.gv.disabledSwipeMenu = true;
    this.key = this.activatedRoute.snapshot.paramMap.get('key') ?? '';
    if (this.key) void this.getshopinfo();
  }

  ionViewDidEnter() {
    this.held.every('closeTableorderTrigger', CHECK_EVERY_MS, () => void this.initTableorder());
    void this.initTableorder();
  }

  ionViewWillLeave() {
    this.held.releaseAll();
  }

  async getshopinfo() {
    try {
      this.shopdata = (await this.db.get(shopPath(this.key))) ?? this.shopdata;
    } catch (error) {
      console.warn('The guest is thanked without the shop.', error);
    }
  }

  async initTableorder() {
    // A lost connection may have kept the shop from being read, and the way back needs it.
    if (this.key && !this.shopdata) await this.held.latest('session', this.getshopinfo());
    const session = await this.held.latest('session', this.sessions.of(this.key));
    if (!session) return;
    const visitState = visitStateOf(session, this.shopdata?.POS_options, new Date());
    if (visitState === 'incomplete') await this.sessions.forget(this.key);
    if (visitState === 'restored' && this.shopdata && this.gv.directorderTable) await this.backToTable(this.gv.directorderTable);
  }

  takeawayorder() {
    return this.navCtrl.navigateBack(shopAddress(this.key, this.shopdata?.name, 'takeaway'));
  }

  appdownload() {
    return this.shell.outside.openInSystem(environment.shareAddress).catch(error => console.warn('The page did not open.', error));
  }

  /**
   * The way back to the table. Where anybody who scans its code may order, it asks for nothing; where tables have order codes, staff enter
   * the present one. No other code of the shop belongs on a guest's phone, which may record it.
   */
  async escapeThanksvisit() {
    const { held, sessions, key } = this;
    // The shop may have begun to ask for codes since, or ask for them no longer.
    await held.latest('way back', this.getshopinfo());
    const { endedAt } = sessions;
    const table = endedAt?.shopkey === key ? endedAt.table : (await sessions.of(key))?.directorderTable;
    if (!table) return;

    const tableno = tableNumber(table);
    if (this.shopdata?.setTableorderPassword && tableno !== null && !(await this.askOrderCode(tableno))) return;
    if (!(await this.backToTable(table))) this.presentToast('Success. Please re-scan QR Code on the table');
  }

  private askOrderCode(tableno: number) {
    return askOnce(this.held, 'passcode', () =>
      askPasscode(this.messages, {
        header: 'Password Required',
        message: 'Request staff to enter passcode',
        digits: true,
        buttons: ['Done'],
        verify: code => this.tableOrders.isOrderCode(this.key, tableno, code),
        wrong: 'Password does not match',
      }),
    );
  }

  presentToast(message: string, duration = 2500) {
    this.messages.toast(message, { duration });
  }

  /** Forgets the session, or the menu would send the guest straight back. False when only a new scan leads to the table. */
  private async backToTable(table: TableOrderSession['directorderTable']) {
    const address = this.addressOf(table);
    await this.sessions.forget(this.key);
    if (!address) return false;
    this.held.releaseAll();
    await this.navCtrl.navigateBack(address, { replaceUrl: true });
    return true;
  }

  private addressOf(table: TableOrderSession['directorderTable']) {
    const { key, shopdata } = this;
    const { endedAt } = this.sessions;
    if (endedAt?.shopkey === key && endedAt.qrkey) return qrAddress(endedAt.qrkey);
    const needsScan = table !== 'takeaway' && shopdata?.POS_options?.blockTableOrderUrl;
    return table && shopdata && !needsScan ? shopAddress(key, shopdata.name, table) : undefined;
  }
}
