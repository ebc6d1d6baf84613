import { Component, inject, type OnDestroy, type OnInit } from '@angular/core';
import { NavController } from '@ionic/angular/nav-controller';
import { AuthDataService, GlobalVarService } from '#app';
import { Held } from '#platform';
import { hoursText, isOwnerOrManager, isPlatformStaff, roleAt, type Shop, shopClock, ShopStatus } from '#records';
import { Messages } from '#ui';
import { UiModule } from '#ui/controls';
import { ShopDetails } from './details';
import { DeveloperFieldsComponent } from './developer-fields.component';
import { EditedShop } from './edited-shop';
import { HoursEditing } from './hours-editing';
import { ShopImage } from './image';
import { OpeningHoursComponent } from './opening-hours.component';
import { ShopPlace } from './place';
import { RequiredComponent } from './required.component';
import { Saving } from './saving';

/** Creates a shop, or edits what customers see of one: image, name, address and opening hours. */
@Component({
  selector: 'app-addshop',
  imports: [UiModule, DeveloperFieldsComponent, OpeningHoursComponent, RequiredComponent],
  templateUrl: './addshop.page.html',
  styleUrl: './addshop.page.scss',
})
export class AddshopPage implements OnInit, OnDestroy {
  readonly gv = inject(GlobalVarService);
  private readonly authdata = inject(AuthDataService);
  private readonly messages = inject(Messages);
  private readonly nav = inject(NavController);
  private readonly held = new Held();

  readonly shop = new EditedShop();
  readonly details = new ShopDetails();
  readonly image = new ShopImage(this.shop, this.held);
  readonly place = new ShopPlace(this.held);
  readonly hours = new HoursEditing(this.shop, this.held);
  readonly saving = new Saving(this.shop, this.details, this.image, this.place, this.hours, () => this.leave());

  title = this.shop.isNew ? 'Add Shop' : 'Edit Shop';
  state: 'loading' | 'ready' | 'missing' | 'failed' = 'loading';
  private hasGone = false;

  /** The preview's last line. */
  get hoursToday() {
    const { status, openhours, isTemporarilyClosed } = this.hours;
    if (isTemporarilyClosed) return 'Temporary Closed';
    return status === ShopStatus.open ? hoursText(openhours[shopClock(this.place, new Date()).weekday].text) : '';
  }

  private get opener() {
    const { fromregpage } = this.shop;
    return fromregpage === 'adm' ? '/business' : fromregpage && !this.saving.staysInShop ? '/register' : '/home';
  }

  ngOnInit() {
    void this.load();
  }

  ngOnDestroy() {
    this.hasGone = true;
    this.held.releaseAll();
    this.image.dropUnsaved();
  }

  /** The form starts from the shop in the address as it is stored now, whichever shop the device has at hand. */
  async load() {
    const { gv, held, shop } = this;
    this.state = 'loading';
    const user = await held.latest('opening', this.authdata.knownUser());
    if (!user) return this.goback();

    if (shop.isNew) {
      if (gv.shopPrefill) this.title = 'Regist Shop';
      this.show(gv.shopPrefill ?? { name: (user.shopkey && user.shopname) || '' });
      gv.shopPrefill = undefined;
      return;
    }

    // The staff lock is that of the current shop.
    const leads = shop.shopkey === user.shopkey || isPlatformStaff(user) || isOwnerOrManager(roleAt(shop.shopkey, user));
    if (!leads) {
      this.messages.toast('No permission to access');
      return this.goback();
    }

    this.title = user.shopkey ? 'Edit Shop' : 'Regist Shop';
    try {
      shop.stored = await held.latest('opening', shop.current());
    } catch (error) {
      console.warn('The shop was not read.', error);
      this.state = 'failed';
      return;
    }
    if (shop.stored) this.show({ ...shop.stored, status: shop.stored.status ?? ShopStatus.pending });
    else this.state = 'missing';
  }

  private show(shop: Shop) {
    for (const part of [this.details, this.image, this.place, this.hours]) part.show(shop);
    this.state = 'ready';
  }

  async goback() {
    if (!(await this.nav.pop())) await this.nav.navigateBack(this.opener);
  }

  /** After a save. */
  private async leave() {
    if (this.hasGone) return;
    await (this.shop.fromregpage ? this.nav.navigateRoot(this.opener) : this.goback());
  }
}
