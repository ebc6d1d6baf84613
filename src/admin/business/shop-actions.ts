import { deleteField, type Doc } from '#platform';
import { type Changes, fieldChange, menuPath, type Shop, shopPath, type ShopRole, ShopStatus, userPath } from '#records';
import { entryFor, shoplistOf, withShopJoined } from '#records/members';
import { tellFailure, tellIfQueued } from '#ui';
import { handOver } from '../hand-over';
import type { BusinessPage } from './business.page';
import { isSwitchedOn, type ShopSwitch } from './shop-lists';

/** `vote` lists a pending shop for customers; without it, `orderVote` stays as it is. */
const STATES = [
  { text: '6) Open', value: { status: ShopStatus.open, vote: false, told: 'Open' } },
  { text: '5) Open but No Orders', value: { status: ShopStatus.openWithoutOrders, vote: false, told: 'Open without Orders' } },
  { text: '0) Pending with Vote', value: { status: ShopStatus.pending, vote: true, told: 'Pending with Order Vote (display on list)' } },
  { text: '0) Pending', value: { status: ShopStatus.pending, vote: false, told: 'Pending' } },
  { text: '1) Temp Closed', value: { status: ShopStatus.temporarilyClosed, vote: undefined, told: 'Temp Closed' } },
];

export async function updatestate({ db, messages, list }: BusinessPage, { id }: Doc<Shop>) {
  const chosen = await messages.alert({ subHeader: 'Select a status', buttons: [...STATES, 'Cancel'] });
  if (typeof chosen !== 'object') return;
  const { status, vote, told } = chosen;
  const changes: Changes<Shop> = vote === undefined ? { status } : { status, orderVote: vote || deleteField() };
  try {
    tellIfQueued(messages, await db.update(shopPath(id), changes), `Status set ${told}`);
    list.change(id, { status });
  } catch (error) {
    tellFailure(messages, 'The status was not changed.', error);
  }
}

export async function flip({ db, messages, list }: BusinessPage, { id, data }: Doc<Shop>, field: ShopSwitch) {
  const on = !isSwitchedOn(data, field);
  list.change(id, { [field]: on });
  try {
    tellIfQueued(messages, await db.update(shopPath(id), fieldChange<Shop>(field, on)));
  } catch (error) {
    list.change(id, { [field]: !on });
    tellFailure(messages, 'The switch was not changed.', error);
  }
}

export async function changeowner(page: BusinessPage, { id }: Doc<Shop>) {
  if (await handOver(page.shopMembers, page.messages, id, { message: 'Please type user number.' })) await showPeople(page, id);
}

/** The card follows what has been done to the shop's holder and members. */
export async function showPeople({ db, list }: BusinessPage, id: string) {
  const shop = await db.get(shopPath(id)).catch((error: unknown) => console.warn('The card keeps the people it has.', error));
  if (shop) list.change(id, { uid: shop.uid, members: shop.members });
}

export async function itemcountUpdate({ db, messages, list }: BusinessPage, { id }: Doc<Shop>) {
  try {
    const itemcount = (await db.list({ collection: menuPath(id) }, { serverOnly: true })).length;
    await db.update(shopPath(id), { itemcount });
    list.change(id, { itemcount });
  } catch (error) {
    tellFailure(messages, 'The items were not counted.', error);
  }
}

export async function addtoshoplist({ db, gv: { user }, messages }: BusinessPage, { id, data }: Doc<Shop>) {
  if (!user) return;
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
    check: chosen => !!chosen,
  });
  if (!role) return;
  try {
    await db.transaction(async transaction => {
      const stored = (await transaction.get(userPath(user.uid))) ?? {};
      const { shoplist } = withShopJoined(stored, { shopkey: id, shopname: data.name, role }, { switching: false });
      if (!entryFor(stored, id)) transaction.update(userPath(user.uid), { shoplist });
    });
    messages.toast('Added');
  } catch (error) {
    tellFailure(messages, 'The shop was not added.', error);
  }
}
