import { deleteField } from '#platform';
import { isOwnerOrManager, shopCodesPath, shopPath } from '#records';
import { type FormField, tellFailure, tellIfQueued } from '#ui';
import { askPasscode } from '#ui/passcode';
import type { HomePage } from '../home.page';

const NOT_LOADED = 'The unlock code has not been loaded. Check the connection.';
const field: FormField = { type: 'password', label: 'unlockcode', placeholder: 'Unlock Code', attributes: { autocomplete: 'off' } };

export async function unlock(page: HomePage) {
  const tapped = await askPasscode(page.messages, {
    header: 'UNLOCK',
    placeholder: field.placeholder,
    buttons: isOwnerOrManager(page.gv.user?.shopowner) ? ['Change Code', 'Confirm'] : ['Confirm'],
    verify: typed => (page.unlockcode === undefined ? NOT_LOADED : typed === page.unlockcode),
    wrong: 'Not matched unlock code',
  });
  if (!tapped) return;
  if (tapped === 'Change Code') return page.changeUnlockpassword();

  page.buttonLock = false;
  page.gv.unlockedShop = page.gv.user?.shopkey;
  page.presentToast('Unlocked', 1500, 'danger');
}

export async function changeCode(page: HomePage): Promise<void> {
  const shopkey = page.gv.user?.shopkey;
  const inShopDocument = page.shop?.unlockcode !== undefined;
  const answer = await page.messages.form({ header: 'Change Unlock Code', fields: { unlockcode: field }, buttons: ['Cancel', 'Confirm'] });
  if (!answer || !shopkey) return;
  const { unlockcode } = answer.values;
  if (!unlockcode) return page.presentToast('Please enter unlock code');

  try {
    const outcome = await page.db.batch(writes => {
      writes.merge(shopCodesPath(shopkey), { unlockcode });
      if (inShopDocument) writes.update(shopPath(shopkey), { unlockcode: deleteField() });
    });
    tellIfQueued(page.messages, outcome, 'Unlock code has been updated');
  } catch (error) {
    tellFailure(page.messages, 'The unlock code could not be changed.', error);
  }
}
