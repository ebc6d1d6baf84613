/** The numbers that the settings ask for in alerts. Each answers nothing when it is cancelled or refused. */
import { isSameTable, type TableCell } from '#records';
import type { Messages } from '#ui';

const numberField = (placeholder: string, value?: number) => ({
  type: 'number' as const,
  placeholder,
  value,
  attributes: { inputmode: 'numeric' },
});

/** NaN for an empty field too. */
const wholeNumber = (typed: string) => (typed.trim() ? Math.trunc(Number(typed)) : NaN);

/**
 * Tells three outcomes apart: undefined when the prompt is cancelled, NaN when the field is empty
 * or no number, and otherwise the number without its fraction, so "12.7" gives 12.
 */
async function askNumber(messages: Messages, header: string, field: ReturnType<typeof numberField>, message?: string) {
  const typed = await messages.prompt({ header, message, field, ok: 'Confirm' });
  return typed === undefined ? undefined : wholeNumber(typed);
}

export async function askTotalPeople(messages: Messages, isAdministrator: boolean) {
  const total = await askNumber(messages, 'How many people can be allowed at the same time?', numberField('Total people (number only)'));
  if (total === undefined) return undefined;
  // Catches 0 as well as NaN.
  if (!total) return void messages.toast('Please enter valid number');
  // The limit is inclusive: 98 passes for everyone, 99 up to 200 only for an administrator.
  // Negative numbers are refused too.
  return total > 0 && total <= (isAdministrator ? 200 : 98) ? total : void messages.toast('Please enter valid number of customers');
}

export async function askDateStart(messages: Messages, current: number) {
  const days = await askNumber(messages, 'Earliest Bookable Date', numberField('From current time (default)', current));
  if (days === undefined) return undefined;
  // Written as a negation because NaN fails every comparison; `days < 0` would let an empty field
  // through.
  if (!(days >= 0)) return void messages.toast('Incorrect value has been entered.');
  // Too large a number is not refused but lowered: 35 shows the toast and still answers 29.
  if (days >= 30) messages.toast('Earliest Bookable Date should be under 30 days');
  return Math.min(days, 29);
}

export async function askDateEnd(messages: Messages, current: number, earliest: number): Promise<number | undefined> {
  const advice = 'make sure Lastest bookable date should\nbe later than earliest bookable date.';
  const typed = await messages.prompt({
    header: 'Lastest Bookable Date',
    message: advice,
    field: numberField('Until 60 days later (default)', current),
    ok: 'Confirm',
    // Gives true to accept or the text of the objection. With `earliest` at 5, "5" is objected to
    // and "6" accepted. An empty or negative entry passes here, and is refused after the prompt.
    check: text =>
      !(wholeNumber(text) >= 0 && wholeNumber(text) <= earliest) || 'Latest Bookable Date should be later than earliest bookable date',
  });
  if (typed === undefined) return undefined;
  const days = wholeNumber(typed);
  if (!(days >= 0)) return void messages.toast('Incorrect value has been entered.');
  if (days > 365) messages.toast("Latest Bookable Date can't be over 365 days");
  return Math.min(days, 365);
}

export async function askMaxTables(messages: Messages, current: number) {
  const field = numberField('Maximum number of tables (number only)', current);
  const most = await askNumber(messages, 'The Maximum Tables', field, 'The maximum number of\nselectable tables at once');
  // A limit of one table is stored as 0, and so is anything lower or unreadable; 60 becomes 50.
  // Only cancelling gives undefined, which leaves the option as it was.
  return most === undefined ? undefined : most > 1 ? Math.min(most, 50) : 0;
}

/** For one table, or without one for all. */
export async function askSeats(messages: Messages, cell?: TableCell) {
  const answer = await messages.form({
    header: 'Min/Max seats',
    subHeader: !cell ? 'All Tables' : isSameTable(cell.name, cell.tblno) ? `Table. ${cell.tblno}` : `${cell.name} Table`,
    fields: {
      least: numberField('Min seats', cell?.minimumPeople || undefined),
      most: numberField('Max seats', cell?.bookablePeople || undefined),
    },
    buttons: ['Cancel', 'Confirm'],
  });
  if (!answer) return undefined;
  const [least, most] = [wholeNumber(answer.values.least), wholeNumber(answer.values.most)];
  // An unusable number becomes 0 instead of being refused. Min 6 with max 4 gives 0 and 4. An
  // empty max is NaN, so the comparison fails and the min is dropped along with it.
  return { minimumPeople: least > 0 && least <= most ? least : 0, bookablePeople: most > 0 && most < 100 ? most : 0 };
}
