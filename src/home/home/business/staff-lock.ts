import { deleteField } from '#platform';
import { isOwnerOrManager } from '#records';
import type { Field } from '#ui';
import type { HomePage } from '../home.page';

const field: Field = { type: 'password', label: 'unlockcode', placeholder: 'Unlock Code', attributes: { autocomplete: 'off' } };

export async function unlock(page: HomePage) {
  const buttons = isOwnerOrManager(page.gv.user?.shopowner) ? ['Cancel', 'Change Code', 'Confirm'] : ['Cancel', 'Confirm'];
  const answer = await page.messages.form({ header: 'UNLOCK', fields: { unlockcode: field }, buttons });
  if (!answer) return;
  if (page.unlockcode === undefined) return page.presentToast('The unlock code has not been loaded. Check the connection.');
  if (answer.values.unlockcode !== page.unlockcode) return page.presentToast('Not matched unlock code');
  if (answer.button === 'Change Code') return page.changeUnlockpassword();

  page.buttonLock = false;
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
    await page.db.batch(writes => {
      writes.merge(`list/${shopkey}/private/codes`, { unlockcode });
      if (inShopDocument) writes.update(`list/${shopkey}`, { unlockcode: deleteField() });
    });
    page.presentToast('Unlock code has been updated');
  } catch (error) {
    console.warn('The unlock code was not changed.', error);
    page.presentToast('The unlock code could not be changed.');
  }
}
