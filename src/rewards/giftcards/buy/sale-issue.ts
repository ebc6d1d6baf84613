import { within } from '#platform';
import { giftMailOf, generateBarcodeNumber, generateCVV, type SendReply, soldCard, validityTexts } from '#records/giftcards';
import type { AlertOptions } from '#ui';
import type { GiftcardSaleComponent } from './giftcard-sale.component';

const PATIENCE_MS = 30_000;
const DONE_MS = 2000;

const CARD_NOT_SENT: AlertOptions = {
  header: 'Send E-Giftcard failed',
  message: "Failed to send e-giftcard. Please check the recipient's email address again.",
};

const PURCHASED: AlertOptions = {
  header: 'Purchase successful',
  message: 'Your gift card purchase was successful.\nThank you for using SERVORA.',
};

/** Has the paid card mailed. The cloud holds it already, and sends it by itself if this device never asks. */
export async function sendEGiftcardExec(sale: GiftcardSaleComponent) {
  if (sale.isIssuing) return;
  sale.isIssuing = true;
  const card = {
    ...soldCard(sale.shopkey, sale.shopdata, sale.selectedAmount, sale.dedication),
    barcodeNumber: generateBarcodeNumber(),
    cvv: generateCVV(),
    uuid: sale.giftcardUUID,
    verificationCode: sale.verificationGiftcardCode,
    paymentInfo: sale.shopperRef,
  };
  const gift = giftMailOf(card, sale.selectedAmount, validityTexts(new Date(), 'short'));
  const sending = within(PATIENCE_MS, sale.functions.call<SendReply | null>('sendEGiftcard', gift)).catch(() => null);
  const reply = await sale.held.latest('issue', sending);
  sale.isIssuing = false;

  // Without an answer, the cloud sends the card to the address that came with the payment. It may not know of a corrected one.
  const isOwed = !reply && sale.process !== 'reconfirm' && !sale.testStart;
  if (reply?.code !== 'authorized' && !isOwed) {
    await sale.messages.alert(CARD_NOT_SENT);
    sale.process = 'reconfirm';
    return;
  }
  sale.process = 'done';
  await sale.held.wait('done', DONE_MS);
  await sale.dismiss();
  void sale.messages.alert(PURCHASED);
}
