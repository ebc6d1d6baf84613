/*
 * Carries out what an administrator chooses for a single shop: status, switches, ownership,
 * members, item count and navigation. Most changes go to the database and are then mirrored into
 * the shared list, so the row follows without a new read; the switches go the other way round and
 * are undone on failure. After a change of people the shop is read again, because other code has
 * written it. The constructor's inject calls need an injection context, so an instance has to be
 * made while a component or service is being built.
 */
import { inject } from '@angular/core';
import { NavController } from '@ionic/angular/nav-controller';
import { GlobalVarService } from '#app';
import { Database, deleteField, type Doc, type Held, Shell } from '#platform';
import { type Changes, fieldChange, menuPath, type Shop, shopAddress, shopPath, type ShopRole, ShopStatus, userPath } from '#records';
import { entryFor, shoplistOf, withShopJoined } from '#records/members';
import { Dialogs, Messages, modal, tellFailure, tellIfQueued } from '#ui';
import { copyClipboard } from '#ui/dial';
import { handOver } from '../hand-over';
import type { PagedList } from '../lists/parts';
import { ShopMembers } from '../shop-members';
import { isSwitchedOn, type ShopSwitch } from './shop-lists';

const shopmemberModal = modal(() => import('../shopmember/shopmember.page').then(m => m.ShopmemberPage));

/** `vote` lists a pending shop for customers; without it, `orderVote` stays as it is. */
const STATES = [
  { text: '6) Open', value: { status: ShopStatus.open, vote: false, told: 'Open' } },
  { text: '5) Open but No Orders', value: { status: ShopStatus.openWithoutOrders, vote: false, told: 'Open without Orders' } },
  { text: '0) Pending with Vote', value: { status: ShopStatus.pending, vote: true, told: 'Pending with Order Vote (display on list)' } },
  { text: '0) Pending', value: { status: ShopStatus.pending, vote: false, told: 'Pending' } },
  { text: '1) Temp Closed', value: { status: ShopStatus.temporarilyClosed, vote: undefined, told: 'Temp Closed' } },
];

/** What an administrator does with one shop. Its card in the list follows. */
export class ShopActions {
  private readonly gv = inject(GlobalVarService);
  private readonly db = inject(Database);
  private readonly shopMembers = inject(ShopMembers);
  readonly shell = inject(Shell);
  private readonly nav = inject(NavController);
  private readonly dialogs = inject(Dialogs);
  readonly messages = inject(Messages).withDefaults({ toast: { duration: 2200 } });

  constructor(
    private readonly list: PagedList<Shop>,
    private readonly held: Held,
  ) {}

  async updatestate({ id }: Doc<Shop>) {
    const chosen = await this.messages.alert({ subHeader: 'Select a status', buttons: [...STATES, 'Cancel'] });
    // Cancel does not give an object as the STATES do, so this ends without a write.
    if (typeof chosen !== 'object') return;
    const { status, vote, told } = chosen;
    // Open sends its status and removes orderVote, Pending with Vote sends true, and Temp Closed
    // leaves the field out of the update altogether.
    const changes: Changes<Shop> = vote === undefined ? { status } : { status, orderVote: vote || deleteField() };
    try {
      tellIfQueued(this.messages, await this.db.update(shopPath(id), changes), `Status set ${told}`);
      // Comes after the write, so a refused change leaves the badge as it was.
      this.list.change(id, { status });
    } catch (error) {
      tellFailure(this.messages, 'The status was not changed.', error);
    }
  }

  deliveryToggle(row: Doc<Shop>) {
    return this.flip(row, 'deliverable');
  }

  takeawayToggle(row: Doc<Shop>) {
    return this.flip(row, 'takeawayable');
  }

  dineinToggle(row: Doc<Shop>) {
    return this.flip(row, 'dineinable');
  }

  apppay(row: Doc<Shop>) {
    return this.flip(row, 'appPayable');
  }

  shoppay(row: Doc<Shop>) {
    return this.flip(row, 'shopPayable');
  }

  async changeowner({ id }: Doc<Shop>) {
    // handOver tells its own failures and answers true just when the holder has changed, so the
    // people are read again in that case alone.
    if (await handOver(this.shopMembers, this.messages, id, { message: 'Please type user number.' })) await this.showPeople(id);
  }

  async showmember({ id, data }: Doc<Shop>) {
    // Opened under the page's holder, which the page releases when it is destroyed. An aborted
    // dialog skips the read that follows.
    const { aborted } = await this.dialogs.open(this.held, shopmemberModal, { key: id, memberskey: data.members ?? [] });
    if (!aborted) await this.showPeople(id);
  }

  async itemcountUpdate({ id }: Doc<Shop>) {
    try {
      // Reads the whole menu from the server to count it, so the cost grows with the number of
      // items.
      const itemcount = (await this.db.list({ collection: menuPath(id) }, { serverOnly: true })).length;
      await this.db.update(shopPath(id), { itemcount });
      this.list.change(id, { itemcount });
    } catch (error) {
      tellFailure(this.messages, 'The items were not counted.', error);
    }
  }

  openshop({ id, data }: Doc<Shop>) {
    return this.nav.navigateForward(shopAddress(id, data.name || 'Shop'));
  }

  edit({ id }: Doc<Shop>) {
    return this.nav.navigateForward(['/home/list/addshop', id, 'adm']);
  }

  async addtoshoplist({ id, data }: Doc<Shop>) {
    const { messages } = this;
    const { user } = this.gv;
    if (!user) return;
    // A quick answer from the user already in memory, before any dialog; the transaction below
    // checks the stored list again.
    if (entryFor(user, id)) return void messages.toast('There is same shopkey on your shoplist');
    const role = await messages.choose<ShopRole>({
      header: `Add ${data.name ?? ''} to your shoplist`,
      message: `your shoplist: ${shoplistOf(user).length}`,
      options: [
        { label: 'Staff', value: 'staff' },
        { label: 'Manager', value: 'manager' },
        { label: 'Owner', value: 'owner' },
      ],
      ok: 'Confirm',
      // Keeps the dialog from being confirmed until a role is picked.
      check: chosen => !!chosen,
    });
    if (!role) return;
    try {
      await this.db.transaction(async transaction => {
        // The list is built from what is stored now and not from `user`, as another device may
        // have added a shop while the dialog was open; writing the older list back would lose that
        // entry.
        const stored = (await transaction.get(userPath(user.uid))) ?? {};
        const { shoplist } = withShopJoined(stored, { shopkey: id, shopname: data.name, role }, { switching: false });
        // If the shop has meanwhile been joined, nothing is written, so its role there stays and
        // it is not listed twice.
        if (!entryFor(stored, id)) transaction.update(userPath(user.uid), { shoplist });
      });
      messages.toast('Added');
    } catch (error) {
      tellFailure(messages, 'The shop was not added.', error);
    }
  }

  copyClipboard(text: string) {
    // Passes this object itself, so `shell` and `messages` must stay public for the helper to
    // reach them.
    return copyClipboard(this, text);
  }

  private async flip({ id, data }: Doc<Shop>, field: ShopSwitch) {
    // Turns round what the card shows, defaults included: an absent deliverable counts as on, so
    // the first tap writes false, while an absent appPayable counts as off and becomes true.
    const on = !isSwitchedOn(data, field);
    // Shown before the server answers so that the tile moves at once; the catch below sets it
    // back.
    this.list.change(id, { [field]: on });
    try {
      tellIfQueued(this.messages, await this.db.update(shopPath(id), fieldChange<Shop>(field, on)));
    } catch (error) {
      this.list.change(id, { [field]: !on });
      tellFailure(this.messages, 'The switch was not changed.', error);
    }
  }

  /** The card follows what has been done to the shop's holder and members. */
  private async showPeople(id: string) {
    // A failed read gives undefined after the warning, so it ends like a missing shop: the row
    // keeps the people it has, and the action before it is not reported as failed.
    const shop = await this.db.get(shopPath(id)).catch((error: unknown) => console.warn('The card keeps the people it has.', error));
    if (shop) this.list.change(id, { uid: shop.uid, members: shop.members });
  }
}
