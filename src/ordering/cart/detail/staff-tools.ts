import { addmenuModal, setChoiceSoldout } from '#menu';
import type { MarkedChoice, MarkedSet } from '#records/lines';
import { tellFailure } from '#ui';
import type { DetailPage } from './detail.page';

/** The screen changes only once the mark is stored. */
export async function switchSoldout(page: DetailPage, set: MarkedSet, choice: MarkedChoice) {
  const soldout = !choice.soldout;
  const address = { shopkey: page.shopkey, menukey: page.menukey, set, choice: choice.name };
  try {
    const outcome = await setChoiceSoldout(page.db, address, soldout);
    if (outcome === 'lastChoice') return page.presentToast('At least one choice should be not soldout');
    if (outcome === 'gone') return page.presentToast('This choice is no longer on the menu.');
    if (page.menu) {
      page.menu.options = outcome;
      page.parent?.updatemenu(page.menukey, page.menu);
    }
    choice.soldout = soldout;
    choice.selected &&= !soldout;
    page.getextratotal();
  } catch (error) {
    tellFailure(page.messages, 'The change was not saved.', error);
  }
}

/** Opens the item in the menu editor. Afterwards it is read again: it may have other choices and prices, or be gone. */
export async function editItem(page: DetailPage) {
  const { shopkey: key, menu, menukey, menus, categories, orderedCategories, POSTYPE, shopdata: shop } = page;
  const { plateitem, plateitemList } = shop;
  const ofShop = {
    key,
    POSTYPE,
    plateitem,
    plateitemList,
    market: shop.businesstype === 'market',
    commonOptions: shop.addorder_option?.commonOptions,
  };
  const { data } = await page.dialogs.open(page.held, addmenuModal, { ...ofShop, menu, menukey, menus, categories, orderedCategories });
  if (!data) return;

  Object.assign(page, { menu: undefined, title: undefined, loading: true });
  await page.load();
  if (page.menu) page.parent?.updatemenu(menukey, page.menu);
}
