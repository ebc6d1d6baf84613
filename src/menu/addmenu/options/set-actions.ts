import { deepCopy, isMultipleChoice, optionSetTitle, randomKey, storedOptions } from '#records';
import { isOn, switchBack, type Switched } from '#ui/editing';
import type { AddmenuPage } from '../addmenu.page';
import type { DraftChoice, DraftSet } from '../draft';
import type { KeyedItem } from '../editor-inputs';
import { appendCopies, hasLinks, release, removeSet, unlink, withChildren } from './links';
import { MOST_CHOICES, newChoice, resetDefault } from './sets';

const LIMITS = 'Multiple selections must be at least 2 and at most 20.';

export function addSet(page: AddmenuPage, set: DraftSet) {
  (page.item.options ??= []).push(set);
  page.scrollToLastOption();
}

export async function removeopt(page: AddmenuPage, position: number) {
  const set = page.sets[position];
  const agreed = await page.messages.confirm({
    header: 'Remove Option',
    subHeader: set.name || undefined,
    message: `Are you sure want to remove this option?${hasLinks(set) ? '\n* Connected options will be released.' : ''}`,
    ok: 'Okay!',
  });
  if (agreed) removeSet(page.sets, set);
}

export function swapWithNext(sets: DraftSet[], position: number) {
  sets.splice(position, 2, sets[position + 1], sets[position]);
}

/** With `linked`, a set brings along the sets that its choices show. */
export async function copyfromothers(page: AddmenuPage, linked = false): Promise<void> {
  const options = newestFirst(page.menus?.filter(item => item.options?.length));
  const source = await page.messages.choose({ header: 'Copy option from others', message: 'Select an item to copy', options, ok: 'Next' });
  if (source) await copyoptions(page, source, linked);
}

export async function copyoptions(page: AddmenuPage, source: KeyedItem, linked = false) {
  const sets = source.options ?? [];
  const answer = await page.messages.chooseAnd({
    header: 'Copy options',
    subHeader: 'Select an option to copy',
    options: [
      { label: 'all', value: sets },
      ...sets.map((set, position) => ({ label: optionSetTitle(set, position), value: linked ? withChildren(sets, set) : [set] })),
    ],
    buttons: [{ text: 'Back' }, 'Done'],
  });
  if (answer?.button === 'Back') return copyfromothers(page, linked);
  if (!answer?.chosen) return;
  appendCopies((page.item.options ??= []), answer.chosen);
  page.scrollToLastOption();
}

/** Asks for one of the shop's items, and answers with a choice that stands for it. */
export async function showExistingMenu(page: AddmenuPage): Promise<DraftChoice | undefined> {
  const options = newestFirst(page.menus);
  const item = await page.messages.choose({ header: 'Add Existing Menu', message: 'Select an menu to add', options, ok: 'Done' });
  return item && { ...newChoice(item.name), menukey: item.id, options: item.options ? storedOptions(item.options) : null };
}

export async function addexistingMenu(page: AddmenuPage) {
  const choice = await showExistingMenu(page);
  if (choice) addSet(page, { randomkey: randomKey(), name: '', existingmenu: true, items: [{ ...choice, default: true }] });
}

export function addoptionitem(page: AddmenuPage, set: DraftSet) {
  if (hasRoom(page, set)) set.items.push(newChoice());
}

export async function addoptionexistingmenu(page: AddmenuPage, set: DraftSet) {
  const choice = hasRoom(page, set) && (await showExistingMenu(page));
  if (choice) set.items.push(choice);
}

export function removeoptionitem(page: AddmenuPage, set: DraftSet, position: number) {
  unlink(page.sets, set.items[position]);
  set.items.splice(position, 1);
  if (set.items.length <= 1) multioptionToggleWork(page, false, set);
  else if (isMultipleChoice(set)) set.multiselect = Math.min(set.multiselect ?? 0, set.items.length);
}

/** Follows every change of the order of choices or of the kind of selection. */
export function renewDefault(page: AddmenuPage, set: DraftSet) {
  if (resetDefault(set)) page.presentToast('The price of default item has been set to 0');
}

export async function multioptionToggle(page: AddmenuPage, event: Switched, set: DraftSet) {
  if (page.ignoreChange) return;
  if (hasLinks(set)) {
    page.ignoreChange = true;
    const agreed = await page.messages.confirm({
      header: 'Linked Option',
      message: 'This option have a selection which is linked with child option. it will be dis-connected',
      backdropDismiss: false,
      ok: 'Proceed',
    });
    page.ignoreChange = false;
    if (!agreed) return switchBack(event);
  }
  multioptionToggleWork(page, isOn(event), set);
}

export function multioptionToggleWork(page: AddmenuPage, multiple: boolean, set: DraftSet) {
  const [first] = set.items;
  set.multiselect = multiple ? 2 : 0;
  if (multiple) {
    if (first.name === 'None') first.name = '';
    for (const choice of set.items) unlink(page.sets, choice, false);
  } else {
    if (first) first.name ||= 'None';
    // Its tick box is gone now, and a hidden set that is required keeps the item from being ordered.
    set.requireSelection &&= false;
  }
  renewDefault(page, set);
}

export function multioptionCount(page: AddmenuPage, set: DraftSet, way: 'up' | 'down') {
  const wanted = (set.multiselect ?? 0) + (way === 'up' ? 1 : -1);
  if (way === 'up' && wanted > set.items.length) return page.presentToast('Please add more selection first');
  set.multiselect = Math.min(Math.max(wanted, 2), MOST_CHOICES);
  if (set.multiselect !== wanted) page.presentToast(LIMITS);
}

export function toggleDuplicatableFunc(set: DraftSet) {
  set.toggleDuplicatable = !set.toggleDuplicatable;
  if (set.toggleDuplicatable) return;
  for (const choice of set.items) if ((choice.duplicatable ?? 0) > 1) choice.duplicatable = 0;
}

export async function togglePrintSeparate(page: AddmenuPage, event: Switched, set: DraftSet) {
  const unsets = !isOn(event) && set.items.some(choice => choice.printCategory);
  if (unsets && !(await page.messages.confirm({ header: 'Unset all category for selections', ok: 'Unset' }))) return switchBack(event);
  if (unsets) for (const choice of set.items) delete choice.printCategory;
  set.printSeparate = isOn(event);
}

export function optbyday({ days = [] }: DraftSet, weekday: number) {
  days[weekday].checked = !days[weekday].checked;
}

export async function changeRandomkey(page: AddmenuPage, set: DraftSet) {
  const isParent = page.sets.some(({ parentkey }) => parentkey && parentkey === set.randomkey);
  const question = { header: 'Connected option found', message: 'Are you sure you want to change key of this option?', ok: 'Change' };
  if (!isParent || (await page.messages.confirm(question))) set.randomkey = randomKey();
}

export async function controlParentKey(page: AddmenuPage, set: DraftSet) {
  if (await page.messages.confirm({ header: 'Release connected option', ok: 'Release' })) release(page.sets, set);
}

export function toggleCommonOptions({ item, commonOptions = [] }: AddmenuPage) {
  item.commonOptions = item.commonOptions?.length ? [] : deepCopy(commonOptions).map(option => ({ ...option, active: false }));
}

function hasRoom(page: AddmenuPage, set: DraftSet) {
  if (set.items.length < MOST_CHOICES) return true;
  page.presentToast('The maximum of selections is 20');
  return false;
}

export const newestFirst = <Named extends { name: string }>(list: readonly Named[] = []) =>
  list.toReversed().map(value => ({ label: value.name, value }));
