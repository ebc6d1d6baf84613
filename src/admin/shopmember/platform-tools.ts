import { serverTime } from '#platform';
import { shopPath, shopPermissionsPath, shopRolesPath, toDate, userPath, type UserProfile } from '#records';
import type { MemberRecord } from '#records/members';
import { rich, tellFailure, type Wording } from '#ui';
import type { ShopmemberPage } from './shopmember.page';

const HEADING = { header: 'Add New Email User', subHeader: '(admin / developer)' };
const EXAMPLE_ADDRESS = 'name@example.com';

export interface Prefill {
  email?: string;
  userkey?: string;
}

export async function newUserRegister(page: ShopmemberPage) {
  const answer = await page.messages.form({
    ...HEADING,
    message: '1. Create Auth Data\n2. Write User Data',
    fields: {
      email: { label: 'Email', placeholder: EXAMPLE_ADDRESS },
      password: { label: 'Password', placeholder: 'Password', type: 'password', attributes: { autocomplete: 'new-password' } },
    },
    buttons: ['Cancel', 'I have UID already', 'Register'],
    check: ({ email, password }, button) => button !== 'Register' || !!(email && password),
  });
  if (!answer) return;
  if (answer.button !== 'Register') return page.newuser();

  const { email, password } = answer.values;
  try {
    const userkey = (await page.signUp(email, password))?.uid;
    if (userkey) await page.newuser({ email, userkey });
    else page.presentToast("Couldn't get uid");
  } catch (error) {
    await page.messages.alert({ header: 'Error', message: (error as Error).message, buttons: ['Cancel'] });
  }
}

export const signUp = ({ messages, functions }: ShopmemberPage, email: string, password: string) =>
  messages.while(functions.post<{ uid?: string }>('/registerNewUser', { email, password }), 'Register new user...');

export async function newuser(page: ShopmemberPage, prefill: Prefill) {
  const { shopkey, shopname } = page.gv.user ?? {};
  const answer = await page.messages.form({
    ...HEADING,
    message: [
      '주의) User Auth 추가 후 사용하는 메뉴 입니다.',
      '이메일 및 어떤 Validation도 하지 않습니다.',
      '현재 shopkey 값을 가지고 생성됩니다. (수정 불가)',
      '현재 가게의 staff로도 자동 등록 됩니다.',
    ].join('\n'),
    fields: {
      userkey: { label: 'User Key', placeholder: 'user ID from authentication *', value: prefill.userkey },
      accounttype: { label: 'Business type', placeholder: 'Business / Personal', value: 'Business' },
      name: { label: 'Name', placeholder: 'User name *' },
      contact: { label: 'Contact', placeholder: '+61' },
      email: { label: 'Email', placeholder: `${EXAMPLE_ADDRESS} *`, value: prefill.email },
      shopkey: { label: 'Shop Key', placeholder: 'shopkey', value: shopkey, disabled: !!shopkey },
      shopname: { label: 'Shop Name', placeholder: 'shopname', value: shopname, disabled: !!shopname },
    },
    buttons: ['Cancel', 'Save'],
    check: values => {
      if (!values.userkey.trim() || !values.email || !values.name) return 'All fields are required.';
      return !`${values.userkey}${values.shopkey}`.includes('/') || 'A key has no "/" in it.';
    },
  });
  if (!answer) return;
  try {
    const hasJoined = await page.messages.while(writeUser(page, answer.values));
    page.presentToast(hasJoined ? 'Created user data\nNew user has been added to member list' : 'Created user data');
    await page.getdata();
  } catch (error) {
    tellFailure(page.messages, 'The user was not written.', error);
  }
}

type UserForm = Record<'userkey' | 'accounttype' | 'name' | 'contact' | 'email' | 'shopkey' | 'shopname', string>;

/** Replaces the user's document, and makes them staff of the shop in the same commit. False when there is no shop to join. */
function writeUser({ db }: ShopmemberPage, { userkey, accounttype, name, contact, email, shopname, ...form }: UserForm) {
  const [uid, shopkey] = [userkey.trim(), form.shopkey.trim()];
  const hasShop = !!(shopkey && shopname);
  return db.transaction(async transaction => {
    const shop = hasShop ? await transaction.get(shopPath(shopkey)) : undefined;
    transaction.set(userPath(uid), {
      createdDate: serverTime(),
      accounttype: (accounttype || 'Personal') as UserProfile['accounttype'],
      contact,
      email,
      name,
      ...(hasShop && { shopkey, shopname, shopowner: 'staff', shoplist: [{ shopkey, shopname, role: 'staff' }] }),
    });
    if (!shop) return false;
    transaction.update(shopPath(shopkey), { members: [...(shop.members ?? []), uid] });
    transaction.merge(shopRolesPath(shopkey), { [uid]: 'staff' });
    transaction.merge(shopPermissionsPath(shopkey), { [uid]: {} });
    return true;
  });
}

export async function getuserinfo(page: ShopmemberPage, { id, name }: MemberRecord) {
  try {
    const fields = Object.entries((await page.db.get(userPath(id))) ?? {}).toSorted(([a], [b]) => a.localeCompare(b));
    const message = rich`${fields.map(([field, value]) => rich`<b>${field}</b>: ${described(value)}<br>`)}`;
    const view = { header: name, subHeader: '(admin)', message, cssClass: 'text-left wide' };
    if (await page.messages.alert({ ...view, buttons: ['Copy UID', 'Close'] })) await page.copyClipboard(id);
  } catch (error) {
    tellFailure(page.messages, 'The user was not read.', error);
  }
}

function described(value: unknown): Wording {
  if (Array.isArray(value)) return String(value.length);
  if (typeof value !== 'object' || !value) return String(value);
  if ('toDate' in value) return toDate(value as never).toLocaleString();
  const entries = Object.entries(value).map(([key, inner]) => `\n- ${key}: ${typeof inner === 'object' ? JSON.stringify(inner) : inner}`);
  return entries.join('');
}
