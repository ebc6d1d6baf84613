/** The shop's three codes, which only its members can read, and the lock that asks for one. */
import { type Database, deleteField } from '#platform';
import { type Shop, shopCodesPath, shopPath } from '#records';
import { type AlertOptions, type FormField, tellFailure, tellIfQueued } from '#ui';
import { askPasscode } from '#ui/passcode';
import type { RegisterPage } from '../../register.page';

const CODES = ['password_manage', 'password_clearbill', 'unlockcode'] as const;
type Code = (typeof CODES)[number];

// A browser must not offer the person's own password, nor keep the shop's code as that.
const attributes = { maxlength: 4, inputmode: 'numeric', autocomplete: 'one-time-code' };
const PASSWORD: FormField = { type: 'password', label: 'Password', placeholder: 'Password', attributes };

const questions: Record<Code, AlertOptions & { field: FormField }> = {
  password_manage: {
    header: 'Set Password',
    message: 'Password will be used to escape\nClient Tablet, Thanks Vist screen and etc',
    field: PASSWORD,
  },
  password_clearbill: {
    header: 'Set Password for Clear & Remove Bill',
    message: 'If [Clear & Remove] is locked and not set up password, [Clear & Remove] will work with password for management',
    field: PASSWORD,
  },
  unlockcode: {
    header: 'Set Unlock Code',
    message: 'Unlock code activates the disabled menu\non the home screen for the staff user',
    field: { label: 'Unlockcode', placeholder: 'Unlock Code', attributes },
  },
};

export async function setCode(page: RegisterPage, code: Code) {
  const typed = await page.ask(messages => messages.prompt({ ...questions[code], ok: 'Enter' }));
  if (!typed) return;
  try {
    tellIfQueued(page.messages, await page.db.merge(shopCodesPath(page.shopkey), { [code]: typed }));
  } catch (error) {
    tellFailure(page.messages, 'The code was not saved.', error);
  }
}

export async function lockCashDrawer(page: RegisterPage, lockCashdrawer: boolean) {
  const isAllowed = await page.ask(messages =>
    askPasscode(messages, {
      header: 'Enter Password',
      placeholder: 'Password for management',
      code: page.authdata.codes?.password_manage || undefined,
      wrong: 'Password for management is incorrect',
    }),
  );
  if (isAllowed) await page.save({ lockCashdrawer }, 'Updated');
}

/** An older shop holds its codes where every customer can read them. Those that were set anew since stay as they are. */
export async function hideOldCodes(db: Database, shopkey: string, shop: Shop) {
  const heldBy = (holder?: Shop) => CODES.filter(code => holder?.[code] != null);
  if (!heldBy(shop).length) return;
  await db.transaction(async transaction => {
    const [stored, codes] = await Promise.all([transaction.get(shopPath(shopkey)), transaction.get(shopCodesPath(shopkey))]);
    const exposed = heldBy(stored);
    if (!exposed.length) return;
    transaction.set(shopCodesPath(shopkey), { ...Object.fromEntries(exposed.map(code => [code, stored?.[code]])), ...codes });
    transaction.update(shopPath(shopkey), Object.fromEntries(exposed.map(code => [code, deleteField()])));
  });
}
