import { Component, DestroyRef, inject, type OnInit } from '@angular/core';
import { NavController } from '@ionic/angular/nav-controller';
import { AuthDataService, GlobalVarService } from '#app';
import { CloudFunctions, Database, Held, Shell, Turns } from '#platform';
import type { ShopPart, ShopRole } from '#records';
import { type FoundPerson, inDisplayOrder, type MemberRecord, type MemberList, type PersonSearch } from '#records/members';
import { Dialogs, type Inputs, Messages, Presenter, useIcons } from '#ui';
import { UiModule } from '#ui/controls';
import { copyClipboard, dial } from '#ui/dial';
import * as adminIcons from '../icons';
import { isRefusal, ShopMembers, tellMembersFailure } from '../shop-members';
import type { Flag } from './flags';
import { MemberCardComponent } from './member-card.component';
import * as membership from './membership';
import { openReorderMember } from './ordering';
import * as parts from './parts';
import * as permissions from './permissions';
import * as tools from './platform-tools';
import { viewerOf } from './viewer';

useIcons(adminIcons);

/** Who works in a shop, in which role and part. By its route it shows the user's current shop; as a modal, the one of `key`. */
@Component({
  selector: 'app-shopmember',
  imports: [UiModule, MemberCardComponent],
  templateUrl: './shopmember.page.html',
  styleUrl: './shopmember.page.scss',
})
export class ShopmemberPage implements OnInit {
  declare readonly opensWith: Inputs<ShopmemberPage, 'key' | 'memberskey'>;

  readonly gv = inject(GlobalVarService);
  readonly db = inject(Database);
  readonly functions = inject(CloudFunctions);
  readonly shopMembers = inject(ShopMembers);
  readonly shell = inject(Shell);
  readonly dialogs = inject(Dialogs);
  readonly presenter = inject(Presenter);
  private readonly authdata = inject(AuthDataService);
  private readonly nav = inject(NavController);

  key = '';
  title = '';
  memberskey: string[] = [];
  /** In display order. An id that stands twice has two cards. */
  members: MemberRecord[] = [];
  membersOrdering?: string;
  partlist: ShopPart[] = [];
  /** Those without a part, then the members of each part. */
  byPart: MemberRecord[][] = [[]];
  holderuid?: string;
  holderdata?: MemberList['holder'];
  viewer = viewerOf(this.gv.user);

  ismodal = false;
  loading = true;
  /** Why there is no list. */
  failure?: { reason?: string };
  editPermission = false;
  /** The cards whose flags are being edited. */
  readonly permissionSettingup = new Set<string>();
  /** A modal groups by role until it is itself told otherwise. */
  followsOrdering = true;
  /** The viewer has withdrawn, and may not read the list again. */
  hasLeft = false;

  readonly messages = inject(Messages).withDefaults({ toast: { duration: 2500 } });
  readonly held = new Held(inject(DestroyRef));
  private stored?: MemberList;
  private readonly turns = new Turns();
  private openChanges = 0;

  get holdername() {
    return this.holderdata?.name;
  }

  get holdercontact() {
    return this.holderdata?.contact;
  }

  get smallcard() {
    return this.partlist.length > 1;
  }

  get partlistCount() {
    return this.byPart.map(members => members.length);
  }

  ngOnInit() {
    this.ismodal = !!this.key;
    this.followsOrdering = !this.ismodal;
    this.held.open('viewer', () => this.authdata.user$.subscribe(user => (this.viewer = viewerOf(user))));
    void (this.ismodal ? this.getdata() : this.openCurrentShop());
  }

  ionViewWillLeave() {
    permissions.endPermissionMode(this);
  }

  async getdata() {
    if (this.hasLeft) return;
    this.failure = undefined;
    try {
      this.stored = await this.held.latest('load', this.shopMembers.list(this.key));
    } catch (error) {
      console.warn('The members did not load.', error);
      if (isRefusal(error)) this.failure = { reason: (error as Error).message };
      else if (this.stored) tellMembersFailure(this.messages, 'The members did not load.', error);
      else this.failure = {};
    }
    if (this.stored) this.show(this.stored);
    this.loading = false;
  }

  /** Changes go out one after the other, and after the last the page shows what is stored. False when this one failed. */
  async change(whatFailed: string, write: () => Promise<unknown>): Promise<boolean> {
    this.held.release('load');
    this.openChanges++;
    try {
      await this.turns.take(this.key, write);
      return true;
    } catch (error) {
      tellMembersFailure(this.messages, whatFailed, error);
      return false;
    } finally {
      if (!--this.openChanges) void this.getdata();
    }
  }

  /** For a change that is on its way. */
  showAhead(id: string, fields: Partial<MemberRecord>) {
    this.members = this.members.map(member => (member.id === id ? { ...member, ...fields } : member));
    this.counting();
  }

  counting() {
    const partkeys = [undefined, ...this.partlist.map(part => part.partkey)];
    this.byPart = partkeys.map(partkey => this.members.filter(member => member.shoppart?.partkey === partkey));
  }

  add() {
    return membership.add(this);
  }

  addMemberAction(person: FoundPerson, role: ShopRole, search: PersonSearch) {
    return membership.addMemberAction(this, person, role, search);
  }

  removeMember(member: MemberRecord) {
    return membership.removeMember(this, member);
  }

  doRemoveMember(member: MemberRecord) {
    return membership.doRemoveMember(this, member);
  }

  removeDeletedUser(member: MemberRecord) {
    return this.doRemoveMember(member);
  }

  changeowner() {
    return membership.changeowner(this);
  }

  changeRole(member: MemberRecord) {
    return membership.changeRole(this, member);
  }

  contactTo(member: MemberRecord) {
    return membership.contactTo(this, member);
  }

  call(contact: string | null, sms: boolean) {
    dial(this, contact, { sms });
  }

  copyClipboard(text: string, message?: string) {
    return copyClipboard(this, text, message);
  }

  togglePermission() {
    permissions.togglePermission(this);
  }

  permSetupToggle({ id }: MemberRecord) {
    if (!this.permissionSettingup.delete(id)) this.permissionSettingup.add(id);
  }

  permissionToggle(member: MemberRecord, flag: Flag) {
    return permissions.permissionToggle(this, member, flag);
  }

  setPermission(member: MemberRecord) {
    return permissions.setPermission(this, member);
  }

  addpart(part?: ShopPart) {
    return parts.addpart(this, part);
  }

  setPart(member: MemberRecord) {
    return parts.setPart(this, member);
  }

  deletePart(part: ShopPart) {
    return parts.deletePart(this, part);
  }

  reorderPartlist(position: number, direction: 'up' | 'down') {
    return parts.reorderPartlist(this, this.partlist[position], direction);
  }

  openReorderMember() {
    return openReorderMember(this);
  }

  newUserRegister() {
    return tools.newUserRegister(this);
  }

  signUp(email: string, password: string) {
    return tools.signUp(this, email, password);
  }

  newuser(prefill: tools.Prefill = {}) {
    return tools.newuser(this, prefill);
  }

  getuserinfo(member: MemberRecord) {
    return tools.getuserinfo(this, member);
  }

  presentToast(message: string, duration?: number) {
    this.messages.toast(message, { duration });
  }

  async close() {
    await (this.ismodal ? this.dialogs.close(this) : this.nav.navigateRoot('/home'));
  }

  private async openCurrentShop() {
    const shop = await this.held.latest('load', this.authdata.knownShop());
    if (!shop?.data.uid) {
      this.presentToast('Can not find account holder');
      return void this.nav.navigateBack('/home');
    }
    this.key = shop.id;
    this.memberskey = shop.data.members ?? [];
    await this.getdata();
  }

  private show({ title, memberskey, members, membersOrdering, partlist, holderuid, holder }: MemberList) {
    Object.assign(this, { title, memberskey, partlist, holderuid, holderdata: holder });
    this.membersOrdering = this.followsOrdering ? membersOrdering : undefined;
    const cards = memberskey.flatMap(id => members.find(member => member.id === id) ?? []);
    this.members = inDisplayOrder(cards, this.membersOrdering);
    this.counting();
  }
}
