// What staff do with the lines that are in the cart.
import { customoptionModal } from '#menu';
import { detailModal } from '#ordering/cart';
import { type OrderLine, shopClock } from '#records';
import { addOnEdit, comboOf, dividedLines, withOptionEdit } from '#records/lines';
import { type Dragged, followDrag } from '#ui/editing';
import { askDivision } from '../../divideitem';
import type { AddorderPage } from '../addorder.page';
import { repriced } from './staff-lines';

export function toggleLine(page: AddorderPage, line: OrderLine) {
  if (line.canceled) return;
  // Replaces the ticked line by a copy and keeps the other objects, so a reference held from
  // before no longer matches this line.
  page.showLines(page.lines.map(present => (present === line ? { ...line, checked: !line.checked } : present)));
}

export function removeitem(page: AddorderPage, line: OrderLine) {
  const combo = comboOf(page.lines, line);
  // Compared by `menukey`, not by object, so removing one line also forgets a last added item that
  // sits in another line of the same key.
  if (page.lastAddedItem?.menukey === line.menukey) page.lastAddedItem = undefined;
  page.changeLines(page.lines.filter(present => !combo.includes(present)));
}

export async function openCustomOption(page: AddorderPage) {
  const inputs = { shopdata: page.shopdata, cart: page.gv.cart[0] };
  const { data } = await page.dialogs.open(page.held, customoptionModal, inputs, { animated: false });
  const edit = data && addOnEdit(data, 'Add On');
  // Ticks are read after the dialog has closed; without data or a resulting edit, the lines stay
  // as they are.
  if (edit) page.changeLines(page.lines.map(line => (line.checked ? edit(line) : line)));
}

export async function editoption(page: AddorderPage) {
  const [line, another] = page.selected;
  if (another) return page.presentToast('Select one menu to edit option');
  if (!line) return;
  if (line.sepKey) return page.presentToast('You cannot edit Combo Menu. Please remove and re-add instead.', 8000);

  const { shopkey, shopname, shopdata, pickup: orderedtype } = page;
  // Undefined when the menu no longer has the item; the dialog still opens, with the key, title
  // and comment taken from the line.
  const menu = page.menuOrg.find(({ id }) => id === line.menukey);
  const ofLine = { menu, menukey: line.menukey ?? '', title: line.menuname, addedmenu: line, comment: line.comment };
  const inputs = { shopkey, shopname, shopdata, orderedtype, ...ofLine };
  const { data, aborted } = await page.dialogs.open(page.held, detailModal, inputs, { animated: false });
  // `line` was picked before the wait but `page.lines` is read after it, so the edit goes into the
  // current list.
  if (!aborted) page.changeLines(data ? withOptionEdit(page.lines, line, data, new Date()) : page.lines);
}

export async function runDivide(page: AddorderPage, event: Event) {
  const [line] = page.selected;
  // With nothing ticked, `line` is undefined and no question is asked; with several ticked, only
  // the first is divided.
  const division = line && (await askDivision(page.dialogs, page.held, line, event));
  if (division) page.changeLines(dividedLines(page.lines, line, division));
}

export function reorderToggle(page: AddorderPage) {
  page.clearCheckItem();
  if (page.categoryordering) page.presentToast('Temporary Turned Off Auto Category Ordering');
  // Category ordering on gives true whatever the toggle was; a second call then finds it off and
  // flips the toggle to false.
  page.orderingToggle = page.categoryordering || !page.orderingToggle;
  page.categoryordering = false;
}

export function doReorder(page: AddorderPage, drag: Dragged) {
  const lines = [...page.lines];
  // Reorders the array it is given, hence the copy above, which keeps the page's own list
  // unchanged until `changeLines`.
  followDrag(lines, drag);
  page.changeLines(lines);
}

export function changeCartPrice(page: AddorderPage) {
  const { shopdata: shop, pickup: type } = page;
  const menus = new Map(page.parent.shop.menus.map(item => [item.id, item]));
  // The clock is read once, so the whole cart is priced for the same moment. Canceled lines come
  // back from `repriced` as they were.
  page.changeLines(repriced(page.lines, menus, { shop, type, now: shopClock(shop, new Date()) }));
}
