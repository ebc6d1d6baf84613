import { askDivision } from '#pos/entry/divideitem';
import type { OrderLine } from '#records';
import { dividedLines } from '#records/lines';
import { dividePopover } from './small-dialogs';
import type { PayatshopPage } from './payatshop.page';
import { evenSplit, itemforward, markedLines, movedBack } from './rules/split';
import { canSeparate } from './screen/controls';

export async function askPeople(page: PayatshopPage, event?: Event) {
  if (page.requirePrice) return page.requirePriceWarning();
  const { data } = await page.dialogs.open(page.held, dividePopover, {}, { event });
  if (data) page.makeeven(data.val);
}

export function splitEvenly(page: PayatshopPage, people: number) {
  page.leaveModes();
  page.clearReceived();
  page.splitbill = page.splitbill.flatMap(bill => (bill === page.bill ? evenSplit(bill, people) : [bill]));
  page.updateCustomserScreen();
}

export function toggleSeparating(page: PayatshopPage) {
  const begins = !page.splitmode && canSeparate(page);
  page.leaveModes();
  page.splitmode = begins;
}

export function separateMarked(page: PayatshopPage) {
  const marked = markedLines(page.bill).length;
  if (!marked) return page.presentToast('Please select at least one menu to separate');
  if (marked === page.bill.item.length)
    return page.presentToast('All items are selected. Please select only a part of item to be separated.');
  const [staying, moved] = itemforward(page.bill, page.exemptions);
  page.bill = staying;
  page.splitbill = [...page.splitbill, moved];
  page.switchBill(page.splitbill.length - 1);
}

export function moveBack(page: PayatshopPage, index: number) {
  const before = page.splitbill.length;
  page.splitbill = movedBack(page.splitbill, page.splitselected - 1, page.bill.item[index], page.exemptions);
  if (page.splitbill.length < before) page.switchBill(0);
  page.checkpaid();
}

export async function divideQty(page: PayatshopPage, line: OrderLine, event?: Event) {
  const division = await askDivision(page.dialogs, page.held, line, event);
  if (division && page.bill.item.includes(line)) page.bill = { ...page.bill, item: dividedLines(page.bill.item, line, division) };
}
