import { Component, DestroyRef, inject, type OnInit } from '@angular/core';
import { NavController } from '@ionic/angular/nav-controller';
import { AuthDataService, GlobalVarService } from '#app';
import { Database, Held, Shell } from '#platform';
import { dialNumber, shopPath } from '#records';
import type { MemberRecord } from '#records/members';
import { Dialogs, type Inputs, Messages, modal, useIcons } from '#ui';
import { UiModule } from '#ui/controls';
import { copyClipboard, dial } from '#ui/dial';
import { handOver } from '../hand-over';
import * as adminIcons from '../icons';
import { ShopMembers } from '../shop-members';
import { MemberCardComponent } from './member-card.component';
import { Membership } from './membership';
import { Permissions } from './permissions';
import { PlatformTools } from './platform-tools';
import { ShopParts } from './shop-parts';
import { Team } from './team';

useIcons(adminIcons);

const reorderModal = modal(() => import('../reorder-member/reorder-member.page').then(m => m.ReorderMemberPage), {
  cssClass: 'panel_modal',
});

/** Who works in a shop, in which role and part. By its route it shows the user's current shop; as a modal, the one of `key`. */
@Component({
  selector: 'app-shopmember',
  imports: [UiModule, MemberCardComponent],
  templateUrl: './shopmember.page.html',
  styleUrl: './shopmember.page.scss',
})
export class ShopmemberPage implements OnInit {
  declare readonly opensWith: Inputs<ShopmemberPage, 'key' | 'memberskey'>;

  /** What the opener hands in. The team takes it over. */
  key = '';
  memberskey: string[] = [];
  ismodal = false;

  readonly gv = inject(GlobalVarService);
  readonly shell = inject(Shell);
  readonly messages = inject(Messages).withDefaults({ toast: { duration: 2500 } });
  private readonly db = inject(Database);
  readonly shopMembers = inject(ShopMembers);
  private readonly dialogs = inject(Dialogs);
  private readonly authdata = inject(AuthDataService);
  private readonly nav = inject(NavController);
  private readonly held = new Held(inject(DestroyRef));

  readonly team = new Team(this.messages, this.held);
  readonly permissions = new Permissions(this.team, this.messages, this.held);
  readonly membership = new Membership(this.team, this.permissions, this.messages);
  readonly shopParts = new ShopParts(this.team, this.messages);
  readonly tools = new PlatformTools(this.team, this.messages);

  ngOnInit() {
    const { team, key, memberskey } = this;
    this.ismodal = !!key;
    Object.assign(team, { key, memberskey, followsOrdering: !this.ismodal });
    team.followViewer();
    void (this.ismodal ? team.getdata() : this.openCurrentShop());
  }

  ionViewWillLeave() {
    this.permissions.endPermissionMode();
  }

  private async openCurrentShop() {
    const shop = await this.held.latest('shop', this.authdata.knownShop());
    if (!shop?.data.uid) {
      this.presentToast('Can not find account holder');
      return void this.nav.navigateBack('/home');
    }
    this.team.key = shop.id;
    await this.team.getdata();
  }

  async openReorderMember() {
    const { team, db } = this;
    const { members, membersOrdering, memberskey } = team;
    const { data, role } = await this.dialogs.open(this.held, reorderModal, { members, membersOrdering });
    if (role !== 'save' && role !== 'restore') return;

    const path = shopPath(team.key);
    const byHand = data?.members?.map(({ id }) => id) ?? [];
    team.followsOrdering = true;
    const isSaved = await team.change('The order was not saved.', () =>
      db.transaction(async transaction => {
        const stored = (await transaction.get(path))?.members ?? [];
        if (role === 'restore') transaction.update(path, { membersOrdering: 'permission' });
        else transaction.update(path, { members: reordered(stored, memberskey, byHand), membersOrdering: data?.membersOrdering });
      }),
    );
    if (isSaved && role === 'save') this.presentToast('Save reordered members.');
  }

  async changeowner() {
    const { team } = this;
    const question = { header: 'Hand Over', message: "Please enter a new holder's number." };
    if (!(await handOver(this.shopMembers, this.messages, team.key, question))) return;
    // The former holder's own session leads them home.
    if (this.ismodal) await this.close();
    else if (team.viewer.platform) await team.getdata();
  }

  async contactTo({ contact }: MemberRecord) {
    const way = await this.messages.sheet({ header: contact || 'Contact', buttons: ['Call', 'SMS', 'Copy', 'Cancel'] });
    if (!way) return;
    const digits = dialNumber(contact).replace('+', '');
    if (way === 'Copy' && digits) await this.copyClipboard(digits, `Contact. ${digits} has been copied.`);
    else this.call(contact, way === 'SMS');
  }

  call(contact: string | null, sms: boolean) {
    dial(this, contact, { sms });
  }

  copyClipboard(text: string, message?: string) {
    return copyClipboard(this, text, message);
  }

  presentToast(message: string, duration?: number) {
    this.messages.toast(message, { duration });
  }

  async close() {
    await (this.ismodal ? this.dialogs.close(this) : this.nav.navigateRoot('/home'));
  }
}

/** The hand order of those who are still members, then whoever has joined since `known` was read. Known ids without a card go. */
const reordered = (stored: string[], known: string[], byHand: string[]) => [
  ...byHand.filter(id => stored.includes(id)),
  ...stored.filter(id => !known.includes(id)),
];
