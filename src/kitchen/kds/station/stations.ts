/*
 * Decides what one kitchen display shows and edits the shop's stored list of kitchens. Whatever
 * changes the display ends in takeStation, which replaces `kitchen.station` and then has the feed
 * watch again. Whatever changes the list goes through changeList, which rewrites it in a
 * transaction and puts the result into `kitchen.shop`; the `stored` getter reads from there, so it
 * shows a change only after changeList has finished. Edits in the station panel stay in
 * `editedSetup` until they are saved, cancelled or dropped for another kitchen.
 */
import { inject } from '@angular/core';
import { Database, DeviceStorage, type Held, unlessSilent } from '#platform';
import { isEqual, type KitchenStation, shopPath, type StationSetup } from '#records';
import type { DocketFeed } from '../feed';
import type { Kitchen } from '../kitchen';
import type { Questions } from '../questions';
import { hasChosenBefore, keepOwnSetup, keepStation, readChoice, stationsOf } from './device-choice';
import { allCategories, selectedOf, setupOf, shopDefaults, Station } from './station';

const SAME_NAME = "There's a kitchen with the same name.";
/**
 * A symbol equals no stored kitchen, so the entry for a new one cannot be mistaken for a kitchen,
 * whatever names the shop uses.
 */
const NEW_KITCHEN = Symbol('new kitchen');

const failure = (code: string) => Object.assign(new Error(`The list of kitchens was not changed: ${code}.`), { code });

/** The shop's kitchens, of which this display is one or none. */
export class Stations {
  /**
   * inject() works only in an injection context, so an instance has to be made inside one,
   * although its other parts come as constructor arguments.
   */
  private readonly db = inject(Database);
  private readonly storage = inject(DeviceStorage);
  /** The set-up in the station panel, while that is open. */
  editedSetup?: StationSetup;

  constructor(
    private readonly kitchen: Kitchen,
    private readonly questions: Questions,
    private readonly feed: DocketFeed,
    private readonly held: Held,
  ) {}

  get cat_editmode() {
    return !!this.editedSetup;
  }

  async restoreStation() {
    const { shopkey, shop } = this.kitchen;
    const { name, setup } = await this.held.latest('station', readChoice(this.storage, shopkey, shop));
    this.takeStation(name, setup);
  }

  /** As it is stored now, which another device may have changed. */
  editStation() {
    const { selectedKitchen, shop, station } = this.kitchen;
    // If two kitchens share a name, the last one is edited. Without a match, as on a display with
    // a set-up of its own, the running set-up is edited instead.
    const stored = this.stored.findLast(({ name }) => name === selectedKitchen);
    this.editedSetup = stored ? setupOf(stored, shop) : station.setup;
  }

  cancelSelectedCat() {
    this.editedSetup = undefined;
  }

  async saveSelectedCat() {
    const { editedSetup: setup, storage } = this;
    const { selectedKitchen: name, shopkey } = this.kitchen;
    if (!setup) return;
    // The cooks get what they have chosen, even when it cannot be stored.
    this.takeStation(name, setup);
    // A named kitchen is changed in the shop's list first, and only then is its name kept on the
    // device. A display without a name skips the list and keeps the whole set-up itself.
    // `editedSetup` is cleared last, so after a failure the panel stays in edit mode with the same
    // choices. The throw inside the change leaves the list unwritten if another device has deleted
    // the kitchen.
    try {
      if (name) {
        await this.changeList(list => {
          if (!list.some(station => station.name === name)) throw failure('not-found');
          return list.map(station => (station.name === name ? { ...station, ...setup } : station));
        });
      }
      await (name ? keepStation(storage, shopkey, name) : keepOwnSetup(storage, shopkey, setup));
      this.editedSetup = undefined;
    } catch (error) {
      this.questions.tellFailure('The setting was not saved.', error);
    }
  }

  async showkitchenlist(): Promise<void> {
    if (this.kitchen.loading_getdata) return;
    const answer = await this.questions.ask('kitchen list', messages =>
      messages.chooseAnd({
        header: 'Kitchen List',
        subHeader: 'Select saved kitchen or Save new kitchen',
        message: 'Kitchen Name (selected categories)',
        options: this.choices(),
        buttons: ['Delete', 'Deselect', 'Done'],
      }),
    );
    if (!answer) return;
    // `chosen` is a stored kitchen, NEW_KITCHEN or nothing. Deselect is tested first because it
    // ignores the choice. Delete on the new entry does nothing, and Delete on a kitchen opens the
    // list again with those that are left.
    const { button, chosen } = answer;
    try {
      if (button === 'Deselect') await this.deselect();
      else if (chosen === NEW_KITCHEN) await (button === 'Done' && this.saveNewKitchen());
      else if (button === 'Done') await (chosen && this.choose(chosen));
      else {
        if (chosen) await this.deleteKitchen(chosen.name);
        else this.questions.presentToast('Please select a kitchen to delete');
        await this.showkitchenlist();
      }
    } catch (error) {
      this.questions.tellFailure('The kitchen list was not changed.', error);
    }
  }

  private get stored() {
    return stationsOf(this.kitchen.shop, this.kitchen.shopkey);
  }

  /** What at least one of the stations receives. */
  private cookedCategories() {
    const { shop } = this.kitchen;
    // The stored set-ups pass through setupOf so that renamed categories still match. A category
    // that a station does not know also counts as cooked, provided that station has at least one
    // selected category.
    const stations = this.stored.map(station => new Station(station.name, setupOf(station, shop), shop));
    return allCategories(shop).flatMap(({ name }) => (stations.some(station => station.cooks({ category: name })) ? name : []));
  }

  private choices() {
    const { station, selectedKitchen } = this.kitchen;
    const choices: { label: string; value: KitchenStation | typeof NEW_KITCHEN; checked: boolean }[] = this.stored.map(value => {
      const { name, shopCate } = value;
      // Three selected categories give "Bar (3)", none gives plain "Bar".
      const count = selectedOf(shopCate).length;
      return { label: count ? `${name} (${count})` : name, value, checked: name === selectedKitchen };
    });
    // A new kitchen is offered only while this display has a selected category. It is ticked in
    // advance when the shop has no kitchens yet.
    return station.activeCate.length
      ? [...choices, { label: '+ New kitchen', value: NEW_KITCHEN, checked: !choices.length } as const]
      : choices;
  }

  private takeStation(name: string, setup: StationSetup) {
    const { kitchen, feed } = this;
    // The order matters: the category on screen is checked against the new station, and falls back
    // to 'all' if that has not selected it. Watching starts last, when both are settled.
    kitchen.station = new Station(name, setup, kitchen.shop);
    if (!kitchen.station.activeCate.some(({ name }) => name === feed.selectedcat)) feed.selectedcat = 'all';
    feed.watchNewOrder();
  }

  private initKitchen() {
    this.takeStation('', shopDefaults(this.kitchen.shop));
  }

  private async choose(station: KitchenStation) {
    const { shop, shopkey } = this.kitchen;
    // Unsaved edits belong to the station being left. The display switches before the choice is
    // stored, so it shows the new kitchen even if storing fails.
    this.editedSetup = undefined;
    this.takeStation(station.name, setupOf(station, shop));
    await keepStation(this.storage, shopkey, station.name);
  }

  private async deselect() {
    this.editedSetup = undefined;
    // Without a name this stores that no kitchen is chosen. It has to finish before restoreStation
    // reads the choice again.
    await keepStation(this.storage, this.kitchen.shopkey);
    await this.restoreStation();
  }

  private async deleteKitchen(name: string) {
    await this.changeList(list => list.filter(station => station.name !== name));
    // Deleting some other kitchen leaves this display alone. If its own is gone, it takes the
    // first one left, provided a choice was made on this device before, and otherwise the shop's
    // defaults.
    if (name !== this.kitchen.selectedKitchen) return;
    const [next] = this.stored;
    this.editedSetup = undefined;
    if (next && (await hasChosenBefore(this.storage))) this.takeStation(next.name, setupOf(next, this.kitchen.shop));
    else this.initKitchen();
  }

  private async saveNewKitchen(): Promise<void> {
    const answer = await this.questions.ask('new kitchen', messages =>
      messages.form({
        header: 'Save New Kitchen',
        fields: { name: { label: 'kitchen name', placeholder: 'Kitchen Name' } },
        buttons: [{ text: 'Back' }, 'Save'],
        // True accepts the form, a text refuses it. Back passes even with an empty name. The name
        // is compared trimmed, so " Bar " is refused when "Bar" exists.
        check: ({ name }, button) => {
          if (button === 'Back') return true;
          return name.trim() ? !this.stored.some(station => station.name === name.trim()) || SAME_NAME : 'Please input kitchen name';
        },
      }),
    );
    if (!answer) return;
    if (answer.button === 'Back') return this.showkitchenlist();

    // Menu items list stations by name, and blanks around a name do not count there.
    const name = answer.values.name.trim();
    const { shopkey, station: current } = this.kitchen;
    const setup = this.editedSetup ?? current.setup;
    const station: KitchenStation = { name, shopkey, ...setup, activeCate: selectedOf(setup.shopCate), selected: true };
    // The check in the form saw only this device's copy of the list, so the name is tested again
    // inside the transaction. Each run of the change sets this anew, so the last run counts.
    let wasTaken = false;
    await this.changeList(list => {
      const found = list.find(other => other.name === name);
      // One just like it is this device's own, whose answer was lost.
      wasTaken = !!found && !isEqual(found, station);
      return found ? list : [...list, station];
    });
    if (!wasTaken) return this.choose(station);
    this.questions.presentToast(SAME_NAME);
    return this.saveNewKitchen();
  }

  /** Changes the list as it is stored now, so that what other devices have saved stays. Needs the server. */
  private async changeList(change: (list: KitchenStation[]) => KitchenStation[]) {
    const { kitchen, db } = this;
    const path = shopPath(kitchen.shopkey);
    if (db.offline) throw failure('unavailable');
    // Has to come before `kitchen.shop` is replaced below, as both calls read the kitchens from
    // it.
    const before = this.cookedCategories();
    const kitchenList = await unlessSilent(
      db.transaction(async transaction => {
        const changed = change((await transaction.get(path))?.kitchenList ?? []);
        transaction.update(path, { kitchenList: changed });
        return changed;
      }),
    );
    // An empty list is truthy, so deleting the last kitchen does not end here.
    if (!kitchenList) throw failure('unavailable');
    kitchen.shop = { ...kitchen.shop, kitchenList };
    const left = this.cookedCategories();
    // With Bar and Grill cooked before and only Bar now, this is "Grill". If nothing was lost it
    // is the empty string, which shows no message.
    const lost = before.filter(category => !left.includes(category)).join(', ');
    // Without any, each display shows everything.
    if (lost && left.length) this.questions.presentToast(`No saved kitchen shows ${lost} any more.`, { duration: 8000 });
  }
}
