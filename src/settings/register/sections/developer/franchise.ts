import { arrayRemove, arrayUnion } from '#platform';
import type { RegisterPage } from '../../register.page';
import { readTypedShop } from '../typed-shop';

export async function addPartner(page: RegisterPage) {
  const { copy } = page;
  const field = { label: 'shopkey', placeholder: 'shopkey' };
  const typed = await page.ask(messages =>
    messages.prompt({ header: 'Add Franchise', message: 'Enter shop key to add', field, ok: 'Add' }),
  );
  const shopkey = typed?.trim();
  if (!shopkey) return;
  if (page.shopoptions.franchiseList.some(partner => partner.shopkey === shopkey)) return page.presentToast('Exists shop');
  if (await readTypedShop(page, shopkey)) await copy.save({ franchiseList: arrayUnion({ shopkey }) });
}

export async function removePartners(page: RegisterPage) {
  const options = page.shopoptions.franchiseList.map(partner => ({ label: partner.shopkey, value: partner }));
  const ticked = await page.ask(messages =>
    messages.chooseMany({ header: 'Delete Franchise', message: 'Select shopkey below to delete', options, ok: 'Delete' }),
  );
  if (ticked?.length) await page.save({ franchiseList: arrayRemove(...ticked) });
}
