import { type ChoiceLabel, type MenuLabel, optionSetTitle } from '#records';
import type { AddmenuPage } from '../addmenu.page';
import type { DraftChoice } from '../draft';
import { link, unlink } from './links';
import { newestFirst } from './set-actions';

type LabelName = MenuLabel | 'spicylevel';

const LABELS: LabelName[] = ['newmark', 'recommend', 'bestmenu', 'popular', 'vegetarian', 'vegan', 'glutenfree', 'spicylevel'];
const DEVELOPERS_LABELS: LabelName[] = ['bestmenu', 'popular'];
const MOST_OF_ONE_CHOICE = 10;

export async function choiceControl(page: AddmenuPage, setPosition: number, position: number) {
  const choice = page.sets[setPosition].items[position];
  const action = await page.messages.sheet({
    buttons: [
      ...(position > 0 ? [{ text: 'Delete', role: 'destructive' } as const] : []),
      'Sold Out',
      ...(choice.name ? ['Sold Out Related ..' as const] : []),
      'Attribute & Dietary Label',
      'Cancel',
    ],
  });
  if (action === 'Delete') page.removeoptionitem(setPosition, position);
  if (action === 'Sold Out') choice.soldout = !choice.soldout;
  if (action === 'Sold Out Related ..') await page.openSoldoutRelated(choice.name);
  if (action === 'Attribute & Dietary Label') await optionLabeling(page, choice);
}

export async function optionLabeling(page: AddmenuPage, choice: DraftChoice) {
  const held = choice.attrLabel ?? [];
  const spicy = held.find(label => typeof label !== 'string');
  const isHeld = (name: LabelName) => (name === 'spicylevel' ? !!spicy : held.includes(name));
  const offered = LABELS.filter(name => page.isDeveloper || !DEVELOPERS_LABELS.includes(name));
  const ticked = await page.messages.chooseMany({
    header: 'Add Label',
    message: 'Attribute or dietary label for selections',
    options: offered.map(name => ({ label: name.toUpperCase(), value: name, checked: isHeld(name) })),
    ok: 'Confirm',
  });
  if (!ticked) return;

  const labels: ChoiceLabel[] = ticked.filter(name => name !== 'spicylevel');
  if (ticked.includes('spicylevel')) {
    const level = await askSpicyLevel(page, spicy?.level);
    if (!level) return;
    labels.push({ name: 'spicylevel', level });
  }
  if (labels.length) choice.attrLabel = labels;
  else delete choice.attrLabel;
}

function askSpicyLevel({ messages }: AddmenuPage, current?: number) {
  const buttons = [1, 2, 3, 4, 5].map(level => ({
    text: `Level ${level}`,
    value: level,
    role: level === current ? ('selected' as const) : undefined,
  }));
  return messages.sheet({ header: 'Select Spicy Level', buttons });
}

export async function selectConnection(page: AddmenuPage, setPosition: number, choice: DraftChoice) {
  if (choice.connectTrigger) return disconnect(page, choice);
  const { sets } = page;
  const options = sets
    .map((set, position) => ({ label: optionSetTitle(set, position), value: position }))
    .filter(({ value }) => value > setPosition && sets[value].type !== 'daily');
  if (!options.length) return page.presentToast('There is no connectable option');

  const question = { header: 'Select another option', subHeader: 'to show when this option is chosen', ok: 'Connect' };
  const picked = await page.messages.choose({ ...question, options });
  if (picked === undefined) return;
  link(sets[setPosition], choice, sets[picked]);
  sets.lockordering = true;
  page.displayAlert('Option Connected', `Option ${picked + 1} will be shown with this selection is selected`);
}

async function disconnect(page: AddmenuPage, choice: DraftChoice) {
  const question = { header: 'This option is already connected', subHeader: 'Do you want to disconnect?', ok: 'Disconnect' };
  if (!(await page.messages.confirm(question))) return;
  unlink(page.sets, choice);
  page.sets.lockordering = false;
  page.displayAlert('Option Disconnected');
}

export async function selectPrintCategory(page: AddmenuPage, choice: DraftChoice) {
  const exceptions = 'Set Except Print, KDS (adm/dev)';
  const answer = await page.messages.chooseAnd({
    header: 'Set Category',
    message: 'Select a category for printing and displaying on KDS',
    options: newestFirst(page.categories).map(option => ({ ...option, checked: option.label === choice.printCategory })),
    buttons: ['Cancel', ...(choice.printCategory ? ['Deselect'] : []), ...(page.isAdmin || page.isDeveloper ? [exceptions] : []), 'Done'],
  });
  if (answer?.button === 'Deselect') delete choice.printCategory;
  if (answer?.button === exceptions) await setExpKDSComboOption(page, choice);
  if (answer?.button === 'Done' && answer.chosen) choice.printCategory = answer.chosen.name;
}

export async function setExpKDSComboOption(page: AddmenuPage, choice: DraftChoice) {
  const answer = await page.messages.form({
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

export function adjustDuplicatable(choice: DraftChoice, way: 'add' | 'del') {
  const wanted = (choice.duplicatable || 1) + (way === 'add' ? 1 : -1);
  choice.duplicatable = Math.min(Math.max(wanted, 1), MOST_OF_ONE_CHOICE);
  choice.qty = 1;
}

export function copyprice(choice: DraftChoice, type: 'delivery' | 'dinein') {
  choice[type === 'delivery' ? 'addtionalcost_deliver' : 'addtionalcost_dinein'] = choice.addtionalcost;
}
