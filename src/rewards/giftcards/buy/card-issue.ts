import { inject } from '@angular/core';
import { CloudFunctions, type Held, within } from '#platform';
import { giftMailOf, generateBarcodeNumber, generateCVV, type SendReply, soldCard, validityTexts } from '#records/giftcards';
import { type AlertOptions, Messages } from '#ui';
import type { CardOrder } from './card-order';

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

/** Has the paid card mailed. */
export class CardIssue {
  private readonly functions = inject(CloudFunctions);
  private readonly messages = inject(Messages);

  /** Of the latest payment. */
  giftcardUUID?: string;
  verificationGiftcardCode?: string;
  shopperRef?: string;
  isIssuing = false;

  constructor(
    private readonly order: CardOrder,
    private readonly held: Held,
    private readonly dismiss: () => Promise<unknown>,
  ) {}

  async sendEGiftCard() {
    if (this.isIssuing) return;
    this.isIssuing = true;
    const { shopkey, shopdata, selectedAmount, dedication } = this.order;
    await this.sendEGiftcardExec({
      ...soldCard(shopkey, shopdata, selectedAmount, dedication),
      barcodeNumber: generateBarcodeNumber(),
      cvv: generateCVV(),
      uuid: this.giftcardUUID,
      verificationCode: this.verificationGiftcardCode,
      paymentInfo: this.shopperRef,
    });
  }

  /** The cloud holds the card already, and sends it by itself if this device never asks. */
  private async sendEGiftcardExec(card: Parameters<typeof giftMailOf>[0]) {
    const { order } = this;
    const gift = giftMailOf(card, order.selectedAmount, validityTexts(new Date(), 'short'));
    const sending = within(PATIENCE_MS, this.functions.call<SendReply | null>('sendEGiftcard', gift)).catch(() => null);
    const reply = await this.held.latest('issue', sending);
    this.isIssuing = false;

    // Without an answer, the cloud sends the card to the address that came with the payment. It may not know of a corrected one.
    const isOwed = !reply && order.process !== 'reconfirm' && !order.testStart;
    if (reply?.code !== 'authorized' && !isOwed) {
      await this.messages.alert(CARD_NOT_SENT);
      order.process = 'reconfirm';
      return;
    }
    order.process = 'done';
    await this.held.wait('done', DONE_MS);
    await this.dismiss();
    void this.messages.alert(PURCHASED);
  }
}
