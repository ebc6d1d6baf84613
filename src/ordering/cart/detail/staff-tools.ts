import { setChoiceSoldout } from '#menu';
import type { MarkedChoice, MarkedSet } from '#records/lines';
import type { DetailPage } from './detail.page';

/** The screen changes only once the mark is stored. */
export async function switchSoldout(page: DetailPage, set: MarkedSet, choice: MarkedChoice) {
  const soldout = !choice.soldout;
  const address = { shopkey: page.shopkey, menukey: page.menukey, set, choice: choice.name };
  try {
    const outcome = await setChoiceSoldout(page.db, address, soldout);
    if (outcome === 'lastChoice') return page.presentToast('At least one choice should be not soldout');
    if (outcome === 'gone') return page.presentToast('This choice is no longer on the menu.');
    // The opener lists this very record, and shows it again from there.
    if (page.menu) page.menu.options = outcome;
    choice.soldout = soldout;
    choice.selected &&= !soldout;
    page.getextratotal();
  } catch (error) {
    console.warn('The sold-out mark was not stored.', error);
    page.presentToast('The change was not saved. Check the connection and try again.', 'danger');
  }
}
