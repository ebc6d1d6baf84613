/*
 * Shows the branches of a franchise in a popover, where the customer either confirms this one or
 * moves to another. On opening, the entries that have no name yet are read from the database and
 * filled in place. Both choices end in `close`, whose result tells the opener that the branches
 * have been offered; only confirming also records a click, which keeps the greeting quiet for a
 * while.
 */
import { Component, inject, Input, type OnInit } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonSkeletonText } from '@ionic/angular/ion-skeleton-text';
import { NavController } from '@ionic/angular/nav-controller';
import { chevronForward, location } from 'ionicons/icons';
import { Database, DeviceStorage } from '#platform';
import { shopAddress, shopPath } from '#records';
import { Dialogs, type Inputs, Messages, PictureDirective, rich, useIcons } from '#ui';
import { FRANCHISE_CLICKS, withClick } from './franchise-clicks';

useIcons({ chevronForward, location });

/**
 * Starts with little more than the key; `describe` adds the rest.
 */
interface FranchiseEntry {
  shopkey: string;
  name?: string;
  /** The thumbnail's address. */
  imgthumb?: string;
  address?: string;
  /**
   * True only while the shop is being read.
   */
  loading?: boolean;
  /** The shop was removed from the platform. */
  isGone?: boolean;
}

/** This branch, to start ordering from, and the others, to move to. */
@Component({
  selector: 'app-franchiselist',
  imports: [IonButton, IonIcon, IonSkeletonText, PictureDirective],
  templateUrl: './franchiselist.page.html',
  styleUrl: './franchiselist.page.scss',
})
export class FranchiselistPage implements OnInit {
  /**
   * Declared for the types alone: `declare` creates no field at run time.
   */
  declare readonly opensWith: Inputs<FranchiselistPage, 'shopkey' | 'title', 'shopimg' | 'shopaddr' | 'franchiseList'>;
  declare readonly closesWith: { franchiseChecked: true };

  @Input() shopkey = '';
  @Input() title = '';
  @Input() shopimg?: string | null;
  @Input() shopaddr?: string | null;
  /** The opener's own entries: what is read into them is there at the next opening. */
  @Input() franchiseList?: FranchiseEntry[];

  private readonly db = inject(Database);
  private readonly storage = inject(DeviceStorage);
  private readonly navCtrl = inject(NavController);
  private readonly dialogs = inject(Dialogs);
  private readonly messages = inject(Messages);

  /**
   * Entries not read yet, or whose reading failed, have no `isGone` and stay listed.
   */
  protected get branches() {
    return this.franchiseList?.filter(({ isGone }) => !isGone) ?? [];
  }

  ngOnInit() {
    void this.getFranchiseInfo();
  }

  async getFranchiseInfo() {
    // Named entries are not read again at the next opening. A removed shop gets an empty name, so
    // it is looked up anew each time.
    const unknown = (this.franchiseList ?? []).filter(entry => entry.shopkey && !entry.name);
    await Promise.all(unknown.map(entry => this.describe(entry)));
  }

  async moveShop({ shopkey, name }: FranchiseEntry) {
    const message = rich`Are you sure you want to move to <br><b>${name}</b>?`;
    // Declining leaves the popover open and the customer where they are.
    if (!(await this.messages.confirm({ header: 'Now you are on', subHeader: this.title, message, ok: 'Sure' }))) return;
    // Closed before navigating, so that the popover does not stay over the next shop's page.
    await this.close();
    await this.navCtrl.navigateRoot(shopAddress(shopkey, name));
  }

  async save() {
    const clicks = await this.storage.get(FRANCHISE_CLICKS);
    // Nothing stored yet counts as an empty list.
    this.storage.save(FRANCHISE_CLICKS, withClick(clicks ?? [], this.shopkey, this.title, new Date()));
    await this.close();
  }

  close() {
    return this.dialogs.close(this, { franchiseChecked: true });
  }

  private async describe(entry: FranchiseEntry) {
    entry.loading = true;
    try {
      const shop = await this.db.get(shopPath(entry.shopkey));
      // A missing record marks the branch as gone, whereas a failed read ends up in the catch and
      // leaves the entry's details as they were.
      Object.assign(entry, { name: shop?.name ?? '', imgthumb: shop?.imgthumb?.url ?? '', address: shop?.address ?? '', isGone: !shop });
    } catch (error) {
      console.warn('A branch is listed without its name.', error);
    }
    // Reached after a failure too, or the entry would stay in its loading state.
    entry.loading = false;
  }
}
