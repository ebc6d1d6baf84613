// A sub-bill on paper and by mail.
import { receiptHeading } from '#printing';
import { twoDigits } from '#records';
import { listsOf } from '#records/bills';
import { askOnce } from '#ui';
import type { PayatshopPage } from './payatshop.page';

/** " - 02" on the second part of a split bill. */
const suffixOf = ({ splitbill }: PayatshopPage, index: number) => (splitbill.length > 1 ? ` - ${twoDigits(index + 1)}` : '');

export function printBill(page: PayatshopPage, index: number, label?: string | null, terminalReceipt?: string | null) {
  const { gv, docket } = page;
  const bill = page.splitbill[index];
  if (!gv.user?.shopkey || !bill) return;
  const { pickup, customerorder, name, shortno } = docket.orderinfo;
  const terminal = gv.eftPOS ? (gv.eftPOS === 'servora' ? gv.adsetting : gv.tyrosetting) : null;
  page.printfunc.printreceipt(
    page.printer_setting,
    bill,
    ...receiptHeading(page.shop, docket, suffixOf(page, index)),
    shortno,
    gv.user.name,
    gv.receiptPrintSelected,
    pickup === 'pickup' && customerorder == null ? name : null,
    bill.refundedFromTotal ? '[REFUNDED]' : label,
    terminal?.integratedReceipt,
    terminalReceipt,
  );
}

export async function mailBill(page: PayatshopPage) {
  const { docket, bill, messages } = page;
  const suffix = suffixOf(page, page.splitselected - 1);
  const typed = await askOnce(page.held, 'mail', () =>
    messages.prompt({
      header: 'Email Tax Invoice',
      message: "Please enter customer's email address to send a tax invoice.",
      field: { type: 'email', placeholder: 'name@example.com' },
      ok: 'Send',
    }),
  );
  const shopkey = page.gv.user?.shopkey;
  if (!typed?.trim() || !shopkey) return;
  const orderinfo = { ...docket.orderinfo, orderno: docket.orderinfo.orderno || (page.preorderno ?? '') };
  const invoiced = { ...docket, orderinfo, ordernoArr: listsOf({ ...docket, orderinfo }).ordernoArr };
  if (!(await page.emailfunc.emailtaxinvoice(typed.trim(), shopkey, invoiced, bill, suffix))) page.emailfunc.tellInvoiceNotSent();
}
