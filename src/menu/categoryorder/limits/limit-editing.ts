import { dayNames } from '#records';
import { pickTime, pickWindow } from '#ui/time-wheels';
import type { CategoryorderComponent } from '../categoryorder.component';
import { daysText, type LimitRow, type RowKind, rowKinds, rowOf } from './limit-rows';

export const boundTo = (manager: CategoryorderComponent, row: LimitRow) => manager.everyEntry.filter(entry => entry.limit === row.label);

export function addRow(rows: LimitRow[] | undefined, kind: RowKind) {
  if (rows && rows.length < rowKinds[kind].most) rows.push(rowOf(rowKinds[kind].added));
}

export function startRenaming(row: LimitRow) {
  if (!row.editmode) Object.assign(row, { editmode: true, typedLabel: row.label });
}

/** The categories bound to the row follow it. A blank name would set them loose, so it is not taken. */
export function endRenaming(manager: CategoryorderComponent, row: LimitRow) {
  if (!row.editmode) return;
  row.editmode = false;
  if (!row.typedLabel.trim()) return;
  if (manager.limits.includes(row)) for (const entry of boundTo(manager, row)) entry.limit = row.typedLabel;
  row.label = row.typedLabel;
  manager.limitCounting();
}

export async function chooseDays(manager: CategoryorderComponent, row: LimitRow) {
  const options = dayNames.map(day => ({ label: day, value: day, checked: row.day?.includes(day) }));
  const ticked = await manager.messages.chooseMany({ header: row.label, options, ok: 'Done' });
  if (!ticked) return;
  row.day = dayNames.filter(day => ticked.includes(day));
  row.daytxt = daysText(row.day);
}

export async function chooseWindow(manager: CategoryorderComponent, row: LimitRow) {
  row.text = (await pickWindow(manager.messages, row.label, !!manager.gv.user?.developer)) ?? row.text;
}

export async function chooseStartThenEnd(manager: CategoryorderComponent, row: LimitRow) {
  const [oldStart, oldEnd = ''] = (row.text ?? '').split('~');
  const start = await pickTime(manager.messages, 'Start', 'Next', oldStart);
  if (!start) return;
  row.text = `${start}~${oldEnd}`;
  const end = await pickTime(manager.messages, 'End', 'Done', oldEnd);
  if (end) row.text = `${start}~${end}`;
}

export async function chooseRate(manager: CategoryorderComponent, row: LimitRow) {
  const typed = await manager.messages.prompt({
    header: 'Set Discount Rate',
    message:
      '* The limit time with discount rate can always be ordered.\n* Limit time without discount rate can be ordered only on the limit time',
    field: { type: 'number', placeholder: 'Rate (number)', attributes: { inputmode: 'decimal' } },
    ok: 'Confirm',
  });
  if (typed !== undefined) row.rate = Number(typed) > 0 ? Number(typed) : 0;
}

export async function askToRemove(manager: CategoryorderComponent, row: LimitRow) {
  const count = boundTo(manager, row).length;
  const message = `${count} ${count === 1 ? 'category is' : 'categoires are'} using this limited time.`;
  if (!count || (await manager.messages.confirm({ header: 'Delete Limited Time', message, ok: 'Delete' }))) manager.clearlimit(row);
}

/** Menus list a happy hour among the limits as well, so the row's twin in the other list goes with it. */
export function removeRow(manager: CategoryorderComponent, row: LimitRow) {
  const isTwin = (other: LimitRow) => other.label === row.label && other.text === row.text;
  const without = (rows: LimitRow[]) => rows.filter(other => (rows.includes(row) ? other !== row : !isTwin(other)));
  for (const entry of boundTo(manager, row)) entry.limit = null;
  manager.limits = without(manager.limits);
  manager.happyHours &&= without(manager.happyHours);
  manager.limitCounting();
}
