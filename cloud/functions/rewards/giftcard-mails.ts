/*
 * Builds the three gift card mails: a verification code, the gift for its recipient and the
 * invoice for the buyer. The functions share no state; they turn their data into a framed mail and
 * hand it back unsent. `deliverGiftcard` calls `giftMail` and `invoiceOf`, sends the results and
 * remembers what is still owed. The `origin` stored with the sale becomes the base of the links.
 */
import { type GiftCard, harmless, moneyText, nameOfShop } from '#records';
import { barcodeText, type GiftMail } from '#records/giftcards';
import { rich } from '#records/markup';
import { framedMail, mailButton, mailFacts, mailFigure } from '../mail-frame';

const BARCODE_HEIGHT = 160;
/** The barcode library measures heights in millimetres, at 72 dots an inch. */
const DOTS_A_MM = 72 / 25.4;

async function barcodePicture(text: string): Promise<string> {
  // Imported on the first call, so that loading this module for the other two mails does not load
  // the barcode library.
  const { toBuffer } = await import('bwip-js/node');
  // The 160 dots become 160 / (72 / 25.4), about 56.4 millimetres.
  const size = { scaleX: 3, scaleY: 1, height: BARCODE_HEIGHT / DOTS_A_MM, paddingwidth: 10 };
  return (await toBuffer({ bcid: 'code128', text, ...size, backgroundcolor: 'FFFFFF' })).toString('base64');
}

export const verificationMail = (dest: string, code: string, origin: string) =>
  framedMail({
    dest,
    origin,
    subject: 'Your verification code',
    heading: 'Verify your email',
    body: rich`<p>Enter this code to go on with your e-gift card. It is good for three minutes.</p>${mailFigure(code)}
<p>If you did not ask for it, you can ignore this email.</p>`,
  });

/**
 * Whoever buys a card for a cent writes to anybody from the platform's address, and could warn of a "locked account". So the buyer's words,
 * names too, stand in a quotation that says whose they are.
 */
export async function giftMail(gift: GiftMail, origin: string) {
  // These cleaned texts are the ones to use below; the raw fields of `gift` must not reach the
  // body.
  const [senderName, recipientName, message] = [gift.senderName, gift.recipientName, gift.message].map(text => harmless(text));
  const facts = {
    'Card number': gift.barcodeNumber,
    CVV: gift.cvv,
    Issued: gift.issuedDate,
    Expires: gift.expireDate,
    'Use it at': gift.sharingList?.map(name => nameOfShop({ name })).join(', '),
    Address: gift.shopAddress,
  };
  return framedMail({
    dest: gift.recipientEmailAddress,
    origin,
    subject: `A gift card for ${nameOfShop({ name: gift.shopname }) || 'Servora'}`,
    heading: 'A gift for you',
    pictures: { barcode: await barcodePicture(barcodeText(gift)) },
    body: rich`<p>Whoever bought this card writes:</p>
<blockquote style="margin:16px 0;padding-left:16px;border-left:4px solid #CF2A1A">To ${recipientName}<br><br>${message}<br><br>From ${senderName}</blockquote>
${mailFigure(moneyText(gift.amount))}
<p><img src="cid:barcode" alt="The card's barcode" style="width:100%"></p>${mailFacts(facts)}
${mailButton('Check your balance', `${origin}/giftcard`)}<p>Show this email when you pay. Keep it as safe as cash.</p>`,
  });
}

/**
 * `dollars` is what was charged, passed as the sale's cents / 100, so 1250 cents are shown as
 * 12.50.
 */
export function invoiceOf(card: GiftCard, dollars: number, date: string, origin: string) {
  const name = nameOfShop({ name: card.shopname });
  const facts = {
    Shop: name,
    Date: date,
    'e-Gift Card for': card.recipientEmail,
    'Payment reference': card.paymentInfo,
    Paid: moneyText(dollars),
  };
  // `deliverGiftcard` owes an invoice only when the order had a buyer's address, so the empty
  // fallback is for the type.
  return framedMail({
    dest: card.purchaserEmail ?? '',
    origin,
    subject: `Invoice for your gift card from ${name || 'Servora'}`,
    heading: 'Thank you for your purchase',
    body: rich`${mailFacts(facts)}<p>If the card does not arrive, you can have it sent again, also to another address, with this verification code:</p>
${mailFigure(card.verificationCode ?? '')}${mailButton('Resend Gift Card', `${origin}/giftcard?uuid=${card.uuid}`)}`,
  });
}
