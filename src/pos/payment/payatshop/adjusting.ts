import { arrayRemove, arrayUnion, type StorageKey } from '#platform';
import { type AmountUnit, type Changes, type OrderLine, type SavedAdjust, type Shop, shopPath, typedAmount } from '#records';
import { askOnce, tellFailure } from '#ui';
import type { PayatshopPage } from './payatshop.page';
import { adjusted, type Adjustment, hasMarks, inOrderOf, isSameSaved, MAX_HISTORY, savedFrom } from './rules/adjust';
import { canMark } from './screen/controls';

export const ADJUST_TYPE: StorageKey<Adjustment['title']> = { name: 'adjusttype' };
export const ADJUST_UNIT: StorageKey<AmountUnit> = { name: 'adjustunit' };

export const NO_AMOUNT = 'Please enter numbers only';

export async function togglePanel(page: PayatshopPage) {
  if (page.requirePrice) return page.requirePriceWarning();
  if (page.showadjust) return page.leaveModes();
  const [type, unit] = await Promise.all([page.storage.get(ADJUST_TYPE), page.storage.get(ADJUST_UNIT)]);
  page.leaveModes();
  page.adjusttype = type ?? page.adjusttype;
  page.adjustunit = unit ?? page.adjustunit;
  page.showadjust = true;
}

export function toggleMark(page: PayatshopPage, line: OrderLine) {
  if (!canMark(page) || line.printSeparateItem) return;
  page.bill = { ...page.bill, item: page.bill.item.map(other => (other === line ? { ...line, selected: !line.selected } : other)) };
}

export function applyTyped(page: PayatshopPage, staysOpen: boolean) {
  const rate = typedAmount(page.adjustrate);
  if (!rate) return page.presentToast(NO_AMOUNT);
  const adjustment = { title: page.adjusttype, name: page.adjusttype === 'tip' ? '' : page.adjustname.trim(), rate, type: page.adjustunit };
  if (adjustment.name && !hasMarks(page.bill)) page.saveAdjustHistory(adjustment);
  apply(page, adjustment, staysOpen);
}

export function applySaved(page: PayatshopPage, { name, rate, type, pinned }: SavedAdjust) {
  page.adjusttype = rate > 0 ? 'discount' : 'addlcharge';
  page.adjustunit = type;
  apply(page, { title: page.adjusttype, name, rate, type }, !!pinned);
}

function apply(page: PayatshopPage, adjustment: Adjustment, staysOpen: boolean) {
  page.changeTotal(adjusted(page.bill, adjustment, page.exemptions, page.tipunit === 'card' ? 'Card' : 'Cash'));
  page.adjustname = page.adjustrate = '';
  if (!staysOpen || page.bill.paydone) page.leaveModes();
}

// The history. Two tills may work on it at once, so entries come and go one by one.

export function remember(page: PayatshopPage, adjustment: Adjustment) {
  const entry = savedFrom(adjustment);
  if (page.discountList.some(other => isSameSaved(entry, other))) return;
  if (page.discountList.length >= MAX_HISTORY) page.presentToast(`History can be saved maximum ${MAX_HISTORY}`);
  else void saveHistory(page, arrayUnion(entry));
}

export const forget = (page: PayatshopPage, entry: SavedAdjust) => saveHistory(page, arrayRemove(entry));

export const togglePin = (page: PayatshopPage, entry: SavedAdjust) =>
  saveHistory(
    page,
    page.discountList.map(other => (isSameSaved(entry, other) ? { ...other, pinned: !other.pinned } : other)),
  );

export const saveOrder = (page: PayatshopPage, sorted: SavedAdjust[]) => saveHistory(page, inOrderOf(sorted, page.discountList));

const saveHistory = (page: PayatshopPage, discountList: NonNullable<Changes<Shop>['discountList']>) =>
  saveInShop(page, { discountList }, 'The history was not saved.');

// Settings that every till of the shop follows

const rateWords = {
  cashDiscount: { header: 'Set Cash Discount', label: 'Discount rate' },
  cardSurcharge: { header: 'Set Card Fee', label: 'Card fee' },
};

export async function askRate(page: PayatshopPage, option: keyof typeof rateWords) {
  const { header, label } = rateWords[option];
  const field = { label, placeholder: '% (number only)', value: page.POS_options[option] || '', attributes: { inputmode: 'decimal' } };
  const check = (text: string) => !text.trim() || typedAmount(text) !== undefined || NO_AMOUNT;
  const typed = await askOnce(page.held, 'rate', () => page.messages.prompt({ header, field, check, ok: 'Done' }));
  if (typed === undefined) return;
  const rate = typedAmount(typed) ?? 0;
  await saveOption(page, option, rate < 100 ? rate : 0);
}

export async function saveOption<Name extends 'cashDiscount' | 'cardSurcharge' | 'cashpad'>(
  page: PayatshopPage,
  name: Name,
  value: PayatshopPage['POS_options'][Name],
) {
  const before = page.POS_options[name];
  page.POS_options[name] = value;
  if (!(await saveInShop(page, { [`POS_options.${name}`]: value } as Changes<Shop>, 'The setting was not saved.')))
    page.POS_options[name] = before;
}

async function saveInShop(page: PayatshopPage, changes: Changes<Shop>, whatFailed: string) {
  try {
    await page.db.update(shopPath((page.billshop ?? page.gv.shoptemp)?.id ?? page.docket.detail.shopkey), changes);
    return true;
  } catch (error) {
    tellFailure(page.messages, whatFailed, error);
    return false;
  }
}
