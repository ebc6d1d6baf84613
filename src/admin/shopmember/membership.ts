import { dialNumber, type ShopRole } from '#records';
import { type FoundPerson, type MemberRecord, type PersonSearch, searchedNumber } from '#records/members';
import { handOver } from '../hand-over';
import { tellMembersFailure } from '../shop-members';
import type { ShopmemberPage } from './shopmember.page';
import { roleChoices } from './viewer';

const BY_EMAIL = 'Email Account (adm/dev)';

export async function add(page: ShopmemberPage) {
  const { messages, viewer } = page;
  const answer = await messages.chooseAnd({
    header: 'New Member',
    subHeader: 'Select a role',
    message: 'Staff: can manage only menu status and orders.\nManager: can manage all settings.\nOwner: can manage all settings.',
    options: roleChoices(viewer, 'staff', viewer.admin ? '(admin)' : viewer.developer ? '(dev)' : undefined),
    buttons: [...(viewer.platform ? [BY_EMAIL] : []), 'Cancel', 'Next'],
  });
  const search = answer && (await (answer.button === BY_EMAIL ? askEmail(page) : askNumber(page)));
  if (!search) return;

  const role = answer.chosen ?? 'staff';
  const found = await messages
    .while(page.shopMembers.find(page.key, search))
    .catch((error: unknown) => tellMembersFailure(messages, 'Nobody was looked for.', error));
  if (found?.length === 0) await messages.alert({ header: 'No User Found', message: 'Make sure this number registered on SERVORA' });
  for (const person of found ?? []) if (await confirmPerson(page, person, role, search)) await page.addMemberAction(person, role, search);
}

async function askNumber({ messages }: ShopmemberPage): Promise<PersonSearch | undefined> {
  const typed = await messages.prompt({
    header: "Member's contact number",
    field: { type: 'tel', placeholder: '+61' },
    ok: 'Submit',
    check: text => !['', '+61'].includes(text.trim()),
  });
  return typed ? { contact: searchedNumber(typed, '04') } : undefined;
}

async function askEmail({ messages }: ShopmemberPage): Promise<PersonSearch | undefined> {
  const typed = await messages.prompt({
    header: "Member's Email Address",
    message: 'No validations',
    field: { type: 'email', placeholder: 'name@example.com' },
    ok: 'Submit',
    check: text => !!text.trim(),
  });
  return typed ? { email: typed.replace(/\s/g, '') } : undefined;
}

async function confirmPerson(
  { messages }: ShopmemberPage,
  { name, contact, registered }: FoundPerson,
  role: ShopRole,
  search: PersonSearch,
) {
  const sure = {
    header: `Add ${[name, contact].filter(Boolean).join(' ')}`,
    subHeader: `as ${role}`,
    message: 'Are you sure you want to add this user as shop member?',
  };
  // Whoever knows a restaurant's address can have registered it first, and would become its manager.
  const warning = 'Anybody can register an email address. Ask the person whether this account is theirs.';
  if ('email' in search && !(await messages.confirm({ ...sure, message: `${sure.message}\n${warning}`, ok: 'Confirm' }))) return false;
  const again = { header: 'This user is already registered', subHeader: name, message: 'Do you want to add this user\nas a member?' };
  return !registered || messages.confirm({ ...again, ok: 'Yes' });
}

export async function addMemberAction(page: ShopmemberPage, { id }: FoundPerson, role: ShopRole, search: PersonSearch) {
  if (await page.change('The member was not added.', () => page.shopMembers.add(page.key, id, role, search)))
    page.presentToast('Added new member.');
}

const WITHDRAWING = {
  header: 'Withdraw from shop',
  message: 'By withdrawing from this shop, you will no longer have access, and your user account will be removed from the shop.',
  ok: 'Withdraw',
};
const DELETING = {
  header: 'Delete Member',
  message: "This user will be deleted from the members.\nand It will also be deleted from the user's shop list.",
  ok: 'Delete',
};

export async function removeMember(page: ShopmemberPage, member: MemberRecord) {
  if (await page.messages.confirm(member.id === page.viewer.uid ? WITHDRAWING : DELETING)) await page.doRemoveMember(member);
}

export async function doRemoveMember(page: ShopmemberPage, { id }: MemberRecord) {
  const standsTwice = page.memberskey.indexOf(id) !== page.memberskey.lastIndexOf(id);
  await page.change('The member was not removed.', async () => {
    await page.shopMembers.remove(page.key, id);
    page.hasLeft ||= id === page.viewer.uid && !standsTwice && !page.viewer.platform;
  });
}

export async function changeowner(page: ShopmemberPage) {
  const question = { header: 'Hand Over', message: "Please enter a new holder's number." };
  if (!(await handOver(page.shopMembers, page.messages, page.key, question))) return;
  // The former holder's own session leads them home.
  if (page.ismodal) await page.close();
  else if (page.viewer.platform) await page.getdata();
}

export async function changeRole(page: ShopmemberPage, member: MemberRecord) {
  const { viewer } = page;
  if (!viewer.admin && !viewer.leads) return page.presentToast('Staff member can not change the role');
  const mayAll = viewer.admin || viewer.owns;
  if (!mayAll && member.role === 'owner') return page.presentToast("You can not change this member's role");

  const answer = await page.messages.chooseAnd({
    header: 'Change Role',
    subHeader: 'Select a new role',
    message: 'All permission details you have set will be cleared.',
    options: roleChoices(viewer, member.role, viewer.admin ? '' : undefined),
    buttons: ['Cancel', ...(mayAll && member.role !== 'owner' ? ['Edit Permission'] : []), 'Set Role'],
  });
  if (answer?.button === 'Edit Permission') return page.setPermission(member);
  const role = answer?.chosen;
  if (role) await page.change('The role was not changed.', () => page.shopMembers.setRole(page.key, member.id, role));
}

export async function contactTo(page: ShopmemberPage, { contact }: MemberRecord) {
  const way = await page.messages.sheet({ header: contact || 'Contact', buttons: ['Call', 'SMS', 'Copy', 'Cancel'] });
  if (!way) return;
  const digits = dialNumber(contact).replace('+', '');
  if (way === 'Copy' && digits) await page.copyClipboard(digits, `Contact. ${digits} has been copied.`);
  else page.call(contact, way === 'SMS');
}
