import { inject } from '@angular/core';
import { type ChoiceLabel, isMultipleChoice, type MenuLabel, type OptionSet, optionSetTitle } from '#records';
import { Dialogs, modal } from '#ui';
import { SoldoutComponent } from '../../soldout/soldout.component';
import type { DraftChoice } from '../draft';
import { optionsRecord } from '../record';
import { EditorPart } from '../section';
import { childOf, link, unlink } from './links';
import { newestFirst, type OptionSets } from './option-sets';
import { problemOf } from './set-rules';

type LabelName = MenuLabel | 'spicylevel';

const LABELS: LabelName[] = ['newmark', 'recommend', 'bestmenu', 'popular', 'vegetarian', 'vegan', 'glutenfree', 'spicylevel'];
const DEVELOPERS_LABELS: LabelName[] = ['bestmenu', 'popular'];

const soldoutModal = modal(async () => SoldoutComponent, { cssClass: 'panel_modal wide max_height' });

/** What one choice of an option set brings with it: labels, a further set, a print category, and whether it is sold out. */
export class Choices extends EditorPart {
  private readonly dialogs = inject(Dialogs);

  constructor(private readonly optionSets: OptionSets) {
    super();
  }

  async choiceControl(setPosition: number, position: number) {
    const choice = this.editing.sets[setPosition].items[position];
    const action = await this.messages.sheet({
      buttons: [
        ...(position > 0 ? [{ text: 'Delete', role: 'destructive' } as const] : []),
        'Sold Out',
        ...(choice.name ? ['Sold Out Related ..' as const] : []),
        'Attribute & Dietary Label',
        'Cancel',
      ],
    });
    if (action === 'Delete') this.optionSets.removeoptionitem(setPosition, position);
    if (action === 'Sold Out') choice.soldout = !choice.soldout;
    if (action === 'Sold Out Related ..') await this.openSoldoutRelated(choice.name);
    if (action === 'Attribute & Dietary Label') await this.optionLabeling(choice);
  }

  /** Ends the editing too, unless that would throw away something that was typed. */
  async openSoldoutRelated(selectedChoice: string) {
    const { editing } = this;
    const { item, menukey, sets, shop } = editing;
    const { shopkey: key } = shop;
    if (!key) return;
    const menus = (shop.menus ?? []).map(other => (menukey && other.id === menukey ? { ...other, name: item.name, options: sets } : other));
    // Half-made sets must not reach customers: the item's stored ones are then marked like any other's.
    const unsaved = new Map<string, OptionSet[]>(menukey && !sets.some(problemOf) ? [[menukey, optionsRecord(sets)]] : []);
    const { data: stored, role } = await this.dialogs.open(editing.held, soldoutModal, { menus, selectedChoice, key, unsaved });
    if (role !== 'confirm') return;

    editing.menuChanged = true;
    const ownOptions = menukey && stored?.get(menukey);
    if (ownOptions) editing.snapshot.options = ownOptions;
    if (editing.editedFields().length) this.messages.toast('The choices are updated. Your other changes are not saved yet.');
    else editing.close(false);
  }

  async optionLabeling(choice: DraftChoice) {
    const held = choice.attrLabel ?? [];
    const spicy = held.find(label => typeof label !== 'string');
    const isHeld = (name: LabelName) => (name === 'spicylevel' ? !!spicy : held.includes(name));
    const offered = LABELS.filter(name => this.editing.shop.isDeveloper || !DEVELOPERS_LABELS.includes(name));
    const ticked = await this.messages.chooseMany({
      header: 'Add Label',
      message: 'Attribute or dietary label for selections',
      options: offered.map(name => ({ label: name.toUpperCase(), value: name, checked: isHeld(name) })),
      ok: 'Confirm',
    });
    if (!ticked) return;

    const labels: ChoiceLabel[] = ticked.filter(name => name !== 'spicylevel');
    if (ticked.includes('spicylevel')) {
      const level = await this.askSpicyLevel(spicy?.level);
      if (!level) return;
      labels.push({ name: 'spicylevel', level });
    }
    if (labels.length) choice.attrLabel = labels;
    else delete choice.attrLabel;
  }

  private askSpicyLevel(current?: number) {
    const roleOf = (level: number) => (level === current ? ('selected' as const) : undefined);
    const buttons = [1, 2, 3, 4, 5].map(level => ({ text: `Level ${level}`, value: level, role: roleOf(level) }));
    return this.messages.sheet({ header: 'Select Spicy Level', buttons });
  }

  /** A link that is there can always be undone, wherever its set has been moved. */
  offersLink(setPosition: number, choice: DraftChoice) {
    const { sets } = this.editing;
    const set = sets[setPosition];
    return !!choice.connectTrigger || !(isMultipleChoice(set) || set.parentkey || setPosition === sets.length - 1);
  }

  linkedName(choice: DraftChoice) {
    return childOf(this.editing.sets, choice)?.name || choice.connectTrigger;
  }

  async selectConnection(setPosition: number, choice: DraftChoice) {
    if (choice.connectTrigger) return this.disconnect(choice);
    const { sets } = this.editing;
    const options = sets
      .map((set, position) => ({ label: optionSetTitle(set, position), value: position }))
      .filter(({ value }) => value > setPosition && sets[value].type !== 'daily');
    if (!options.length) return this.messages.toast('There is no connectable option');

    const question = { header: 'Select another option', subHeader: 'to show when this option is chosen', ok: 'Connect' };
    const picked = await this.messages.choose({ ...question, options });
    if (picked === undefined) return;
    link(sets[setPosition], choice, sets[picked]);
    sets.lockordering = true;
    this.displayAlert('Option Connected', `Option ${picked + 1} will be shown with this selection is selected`);
  }

  private async disconnect(choice: DraftChoice) {
    const question = { header: 'This option is already connected', subHeader: 'Do you want to disconnect?', ok: 'Disconnect' };
    if (!(await this.messages.confirm(question))) return;
    const { sets } = this.editing;
    unlink(sets, choice);
    sets.lockordering = false;
    this.displayAlert('Option Disconnected');
  }

  /** A notice that closes itself. */
  private displayAlert(header: string, message?: string) {
    void this.messages.alert({ header, message, duration: 1500 });
  }

  async selectPrintCategory(choice: DraftChoice) {
    const { categories, isAdmin, isDeveloper } = this.editing.shop;
    const exceptions = 'Set Except Print, KDS (adm/dev)';
    const answer = await this.messages.chooseAnd({
      header: 'Set Category',
      message: 'Select a category for printing and displaying on KDS',
      options: newestFirst(categories).map(option => ({ ...option, checked: option.label === choice.printCategory })),
      buttons: ['Cancel', ...(choice.printCategory ? ['Deselect'] : []), ...(isAdmin || isDeveloper ? [exceptions] : []), 'Done'],
    });
    if (answer?.button === 'Deselect') delete choice.printCategory;
    if (answer?.button === exceptions) await this.setExpKDSComboOption(choice);
    if (answer?.button === 'Done' && answer.chosen) choice.printCategory = answer.chosen.name;
  }

  async setExpKDSComboOption(choice: DraftChoice) {
    const answer = await this.messages.form({
      header: 'Set advanced option',
      message: '1. Printer name to except\n2. Kitchen name to except',
      fields: {
        exp_print: { placeholder: 'Printer name to except', value: choice.exp_print },
        exp_kds: { placeholder: 'Kitchen name to except', value: choice.exp_kds },
      },
      buttons: ['Cancel', 'Confirm'],
    });
    for (const field of ['exp_print', 'exp_kds'] as const) if (answer?.values[field]) choice[field] = answer.values[field].trim();
  }
}
