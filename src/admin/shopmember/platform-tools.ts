import { inject } from '@angular/core';
import { GlobalVarService } from '#app';
import { CloudFunctions, Database, serverTime, Shell } from '#platform';
import { shopPath, shopPermissionsPath, shopRolesPath, toDate, userPath, type UserProfile } from '#records';
import type { MemberRecord } from '#records/members';
import { type Messages, rich, tellFailure, type Wording } from '#ui';
import { copyClipboard } from '#ui/dial';
import type { Team } from './team';

const HEADING = { header: 'Add New Email User', subHeader: '(admin / developer)' };
const EXAMPLE_ADDRESS = 'name@example.com';

interface Prefill {
  email?: string;
  userkey?: string;
}

type UserForm = Record<'userkey' | 'accounttype' | 'name' | 'contact' | 'email' | 'shopkey' | 'shopname', string>;

/** What only the platform's administrators and developers do here: they register people, and look into accounts. */
export class PlatformTools {
  private readonly gv = inject(GlobalVarService);
  private readonly db = inject(Database);
  private readonly functions = inject(CloudFunctions);
  readonly shell = inject(Shell);

  constructor(
    private readonly team: Team,
    readonly messages: Messages,
  ) {}

  async newUserRegister() {
    const { messages } = this;
    const answer = await messages.form({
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
    if (answer.button !== 'Register') return this.newuser();

    const { email, password } = answer.values;
    try {
      const userkey = (await this.signUp(email, password))?.uid;
      if (userkey) await this.newuser({ email, userkey });
      else messages.toast("Couldn't get uid");
    } catch (error) {
      await messages.alert({ header: 'Error', message: (error as Error).message, buttons: ['Cancel'] });
    }
  }

  signUp(email: string, password: string) {
    const registering = this.functions.post<{ uid?: string }>('/registerNewUser', { email, password });
    return this.messages.while(registering, 'Register new user...');
  }

  async newuser(prefill: Prefill = {}) {
    const { messages } = this;
    const { shopkey, shopname } = this.gv.user ?? {};
    const answer = await messages.form({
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
      const hasJoined = await messages.while(this.writeUser(answer.values));
      messages.toast(hasJoined ? 'Created user data\nNew user has been added to member list' : 'Created user data');
      await this.team.getdata();
    } catch (error) {
      tellFailure(messages, 'The user was not written.', error);
    }
  }

  /** Replaces the user's document, and makes them staff of the shop in the same commit. False when there is no shop to join. */
  private writeUser({ userkey, accounttype, name, contact, email, shopname, ...form }: UserForm) {
    const [uid, shopkey] = [userkey.trim(), form.shopkey.trim()];
    const hasShop = !!(shopkey && shopname);
    return this.db.transaction(async transaction => {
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

  async getuserinfo({ id, name }: MemberRecord) {
    const { messages } = this;
    try {
      const fields = Object.entries((await this.db.get(userPath(id))) ?? {}).toSorted(([a], [b]) => a.localeCompare(b));
      const message = rich`${fields.map(([field, value]) => rich`<b>${field}</b>: ${described(value)}<br>`)}`;
      const view = { header: name, subHeader: '(admin)', message, cssClass: 'text-left wide' };
      if (await messages.alert({ ...view, buttons: ['Copy UID', 'Close'] })) await copyClipboard(this, id);
    } catch (error) {
      tellFailure(messages, 'The user was not read.', error);
    }
  }
}

function described(value: unknown): Wording {
  if (Array.isArray(value)) return String(value.length);
  if (typeof value !== 'object' || !value) return String(value);
  if ('toDate' in value) return toDate(value as never).toLocaleString();
  const entries = Object.entries(value).map(([key, inner]) => `\n- ${key}: ${typeof inner === 'object' ? JSON.stringify(inner) : inner}`);
  return entries.join('');
}
