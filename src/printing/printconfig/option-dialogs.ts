/*
 * Asks for the print options of a printer through the dialogs of `Messages` and writes the answers
 * straight into the record passed in, so storing them is left to the caller. A dialog that is left
 * without an answer changes nothing. The receipt and the letter dialogs share the fields for line
 * length and code page, while the category dialog also compares the whole list before and after,
 * to tell what has stopped printing.
 */
import type { PrinterSetting } from '#records';
import type { Messages } from '#ui';
import { ORDER_CODE_MESSAGE } from '../printables';
import { noLongerPrinted } from '../printer-choice';

// Each dialog changes the record that it is given.

const LINE_LENGTH = { min: 30, max: 70 };

/**
 * Both ends count: '30' and '70' pass, '29' and '71' do not. An empty text becomes 0 and letters
 * become NaN, so both are refused.
 */
const isLineLength = (typed: string) => Number(typed) >= LINE_LENGTH.min && Number(typed) <= LINE_LENGTH.max;
const WRONG_LENGTH = 'Please check your Max length value (30~70)';

/** What every paper of a printer depends on. */
const lineLengthField = ({ maxlength }: PrinterSetting) =>
  ({ type: 'number', ...LINE_LENGTH, label: 'Letters in a line', placeholder: 'Number only', value: maxlength }) as const;
const codePageField = ({ type, codepage }: PrinterSetting) => ({
  label: 'Code page (Korean cp949, Chinese cp936)',
  // USB printers get UTF-8.
  disabled: type === 'Usb',
  placeholder: type === 'Usb' ? 'Not for USB' : 'cp437,cp949..',
  value: codepage,
});

/**
 * The first of each pair is the field of the record, the second its label. `askDocketOptions`
 * reads and writes by this list, so a new pair needs no other change there.
 */
const DOCKET_OPTIONS = [
  ['largefont', 'Large font'],
  ['categoryprint', 'Category name'],
  ['bothnameprint', 'Menu + Kitchen name'],
  ['optiontitleprint', 'Option name'],
  ['partialcut', 'Partial Cut'],
  ['namecontact', 'Customer Name & Contact'],
  ['showapppaid', 'Show APP PAID'],
  ['noUpdateMsg', 'No [Updated],[Cancelled] Msg'],
  ['printCooktime', 'Print Cook Time'],
  ['printOnlyTakeaway', 'Print Takeaway Only'],
  ['printOnlyCustomer', 'Print Customer Order Only'],
  ['printPax', 'Print Pax'],
  ['shortnoTopside', 'Top Side Short Number'],
] as const;

/**
 * 'YES' and ' y ' give 'y'; 'yep', 'n' and an empty text give null.
 */
const yesOrNull = (answer: string) => (/^y(es)?$/i.test(answer.trim()) ? 'y' : null);

export async function askReceiptOptions(messages: Messages, printer: PrinterSetting): Promise<void> {
  const answer = await messages.form({
    header: 'Receipt print setting',
    message: '1. Last message on receipt\n2.Max length of printer width (42/48)\n3.Print clerk name? (y/n)\n4.Option prices hide? (y/n)',
    cssClass: 'text-left',
    fields: {
      lastmsg: { label: 'Last message', placeholder: 'No last message', value: printer.lastmsg },
      maxlength: lineLengthField(printer),
      printclerk: { label: 'Clerk name', placeholder: 'y or n', value: printer.printclerk },
      showPriceSimple: { label: 'Option prices hidden', placeholder: 'y or n', value: printer.showPriceSimple },
      codepage: codePageField(printer),
    },
    buttons: ['Cancel', 'Ok'],
  });
  if (!answer) return;
  const { lastmsg, maxlength, printclerk, showPriceSimple, codepage } = answer.values;
  printer.lastmsg = lastmsg;
  if (isLineLength(maxlength)) {
    printer.maxlength = maxlength;
    messages.toast('Updated');
  } else {
    messages.toast(WRONG_LENGTH);
    // Not awaited: the answers below are stored in this round too, and the caller goes on while
    // the dialog is open again.
    void askReceiptOptions(messages, printer);
  }
  printer.printclerk = yesOrNull(printclerk);
  printer.showPriceSimple = yesOrNull(showPriceSimple);
  printer.codepage = codepage || null;
}

export async function askDocketOptions(messages: Messages, printer: PrinterSetting) {
  const ticked = await messages.chooseMany({
    header: `${!printer.sticker ? 'Docket' : printer.docket ? 'Docket/Sticker' : 'Sticker'} print setting`,
    cssClass: 'wide',
    options: DOCKET_OPTIONS.map(([value, label]) => ({ label, value, checked: !!printer[value] })),
    ok: 'Ok',
  });
  if (!ticked) return;
  // Writes every option, so one that is not ticked becomes false even where the record had no such
  // field.
  for (const [option] of DOCKET_OPTIONS) printer[option] = ticked.includes(option);
  messages.toast('Updated!');
}

export async function askLettersAndWidth(messages: Messages, printer: PrinterSetting) {
  const answer = await messages.form({
    header: 'Letters & Width',
    fields: { codepage: codePageField(printer), maxlength: lineLengthField(printer) },
    buttons: ['Cancel', 'Ok'],
    // Older records have none, and dockets then have a width of their own.
    check: ({ maxlength }) => !maxlength || isLineLength(maxlength) || WRONG_LENGTH,
  });
  if (!answer) return;
  printer.codepage = answer.values.codepage || null;
  // Unlike on a receipt, an empty width passes the check and is stored as it is.
  printer.maxlength = answer.values.maxlength;
  messages.toast('Updated!');
}

export async function askOrderCodeMessage(messages: Messages, printer: PrinterSetting) {
  const text = await messages.prompt({
    header: 'QR message setting',
    message: 'Set message for ORDER CODE bottom text.',
    field: { type: 'textarea', placeholder: ORDER_CODE_MESSAGE, value: printer.customqrmsg },
    ok: 'Ok',
  });
  // Only undefined ends it here; an emptied text goes on and is stored.
  if (text === undefined) return;
  printer.customqrmsg = text;
  messages.toast('Updated');
}

/** What is stored is what is left off, so that a category added later prints everywhere. */
export async function askCategories(messages: Messages, printers: PrinterSetting[], position: number, categories: string[]) {
  const printer = printers[position];
  const ticked = await messages.chooseMany({
    header: 'Printing Categories',
    message: 'Please choose categories you want to print on this printer.',
    options: categories.map(name => ({ label: name, value: name, checked: !printer.exceptPrintCategory?.includes(name) })),
    ok: 'Ok',
  });
  if (!ticked) return;
  // The record is changed in place below, so the earlier list needs its own copy of it. With the
  // same object in both lists, no category could be seen to get lost.
  const before = printers.with(position, { ...printer });
  // Of Food, Drinks and Cake with only Drinks ticked, Food and Cake are stored.
  printer.exceptPrintCategory = categories.filter(name => !ticked.includes(name));
  const lost = noLongerPrinted(before, printers, categories).join(', ');
  if (lost) messages.toast(`Category updated! Nothing prints ${lost} any more.`, { duration: 8000 });
  else messages.toast('Category updated!');
}
