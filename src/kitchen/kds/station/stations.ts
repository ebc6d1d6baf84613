import { unlessSilent } from '#platform';
import { isEqual, type KitchenStation, shopPath, type StationSetup } from '#records';
import { askOnce, tellFailure } from '#ui';
import { watchNewOrder } from '../feed';
import type { KdsPage } from '../kds.page';
import { hasChosenBefore, keepOwnSetup, keepStation, readChoice, stationsOf } from './device-choice';
import { selectedOf, setupOf, shopDefaults, Station } from './station';

const SAME_NAME = "There's a kitchen with the same name.";
const NEW_KITCHEN = Symbol('new kitchen');

const failure = (code: string) => Object.assign(new Error(`The list of kitchens was not changed: ${code}.`), { code });
const stations = (page: KdsPage) => stationsOf(page.shop, page.shopkey);

function takeStation(page: KdsPage, name: string, setup: StationSetup) {
  page.station = new Station(name, setup, page.shop);
  if (!page.activeCate.some(({ name }) => name === page.selectedcat)) page.selectedcat = 'all';
  watchNewOrder(page);
}

export async function restoreStation(page: KdsPage) {
  const { name, setup } = await page.held.latest('station', readChoice(page.storage, page.shopkey, page.shop));
  takeStation(page, name, setup);
}

function initKitchen(page: KdsPage) {
  takeStation(page, '', shopDefaults(page.shop));
}

/** The panel starts from the station as it is stored now, which another device may have changed. */
export function toggleEditmode(page: KdsPage) {
  if (page.loading_getdata) return;
  const stored = stations(page).findLast(({ name }) => name === page.selectedKitchen);
  page.historyToggle = false;
  page.editedSetup = stored ? setupOf(stored, page.shop) : page.station.setup;
}

export async function saveSelectedCat(page: KdsPage) {
  const { editedSetup: setup, selectedKitchen: name, storage, shopkey } = page;
  if (!setup) return;
  // The cooks get what they have chosen, even when it cannot be stored.
  takeStation(page, name, setup);
  try {
    if (name) {
      await changeList(page, list => {
        if (!list.some(station => station.name === name)) throw failure('not-found');
        return list.map(station => (station.name === name ? { ...station, ...setup } : station));
      });
    }
    await (name ? keepStation(storage, shopkey, name) : keepOwnSetup(storage, shopkey, setup));
    page.editedSetup = undefined;
  } catch (error) {
    tellFailure(page.messages, 'The setting was not saved.', error);
  }
}

export async function showkitchenlist(page: KdsPage): Promise<void> {
  if (page.loading_getdata) return;
  const answer = await askOnce(page.heldInView, 'kitchen list', () =>
    page.messages.chooseAnd({
      header: 'Kitchen List',
      subHeader: 'Select saved kitchen or Save new kitchen',
      message: 'Kitchen Name (selected categories)',
      options: choicesOf(page),
      buttons: ['Delete', 'Deselect', 'Done'],
    }),
  );
  if (!answer) return;
  const { button, chosen } = answer;
  try {
    if (button === 'Deselect') await deselect(page);
    else if (chosen === NEW_KITCHEN) await (button === 'Done' && saveNewKitchen(page));
    else if (button === 'Done') await (chosen && choose(page, chosen));
    else {
      if (chosen) await deleteKitchen(page, chosen.name);
      else page.presentToast('Please select a kitchen to delete');
      await showkitchenlist(page);
    }
  } catch (error) {
    tellFailure(page.messages, 'The kitchen list was not changed.', error);
  }
}

function choicesOf(page: KdsPage) {
  const choices: { label: string; value: KitchenStation | typeof NEW_KITCHEN; checked: boolean }[] = stations(page).map(station => {
    const count = selectedOf(station.shopCate).length;
    return { label: count ? `${station.name} (${count})` : station.name, value: station, checked: station.name === page.selectedKitchen };
  });
  return page.activeCate.length ? [...choices, { label: '+ New kitchen', value: NEW_KITCHEN, checked: !choices.length } as const] : choices;
}

async function choose(page: KdsPage, station: KitchenStation) {
  page.editedSetup = undefined;
  takeStation(page, station.name, setupOf(station, page.shop));
  await keepStation(page.storage, page.shopkey, station.name);
}

async function deselect(page: KdsPage) {
  page.editedSetup = undefined;
  await keepStation(page.storage, page.shopkey);
  await restoreStation(page);
}

async function deleteKitchen(page: KdsPage, name: string) {
  await changeList(page, list => list.filter(station => station.name !== name));
  if (name !== page.selectedKitchen) return;
  const [next] = stations(page);
  page.editedSetup = undefined;
  if (next && (await hasChosenBefore(page.storage))) takeStation(page, next.name, setupOf(next, page.shop));
  else initKitchen(page);
}

async function saveNewKitchen(page: KdsPage): Promise<void> {
  const answer = await askOnce(page.heldInView, 'new kitchen', () =>
    page.messages.form({
      header: 'Save New Kitchen',
      fields: { name: { label: 'kitchen name', placeholder: 'Kitchen Name' } },
      buttons: [{ text: 'Back' }, 'Save'],
      check: ({ name }, button) => {
        if (button === 'Back') return true;
        return name.trim() ? !stations(page).some(station => station.name === name.trim()) || SAME_NAME : 'Please input kitchen name';
      },
    }),
  );
  if (!answer) return;
  if (answer.button === 'Back') return showkitchenlist(page);

  // Menu items list stations by name, and blanks around a name do not count there.
  const name = answer.values.name.trim();
  const setup = page.editedSetup ?? page.station.setup;
  const station: KitchenStation = { name, shopkey: page.shopkey, ...setup, activeCate: selectedOf(setup.shopCate), selected: true };
  let wasTaken = false;
  await changeList(page, list => {
    const found = list.find(other => other.name === name);
    // One just like it is this device's own, whose answer was lost.
    wasTaken = !!found && !isEqual(found, station);
    return found ? list : [...list, station];
  });
  if (!wasTaken) return choose(page, station);
  page.presentToast(SAME_NAME);
  return saveNewKitchen(page);
}

/** Changes the list as it is stored now, so that what other devices have saved stays. Needs the server. */
async function changeList(page: KdsPage, change: (list: KitchenStation[]) => KitchenStation[]) {
  const path = shopPath(page.shopkey);
  if (page.db.offline) throw failure('unavailable');
  const kitchenList = await unlessSilent(
    page.db.transaction(async transaction => {
      const changed = change((await transaction.get(path))?.kitchenList ?? []);
      transaction.update(path, { kitchenList: changed });
      return changed;
    }),
  );
  if (!kitchenList) throw failure('unavailable');
  page.shop = { ...page.shop, kitchenList };
}
