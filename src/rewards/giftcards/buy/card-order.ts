import { isPlainEmail, roundToCent, type Shop } from '#records';
import { type Dedication, wordsOf } from '#records/giftcards';
import { USUAL_FEE_RATE } from '#records/sale';

/** The empty step stands for a code whose time has run out. */
type Step = 'start' | 'first' | 'second' | '' | 'third' | 'fourth' | 'pay' | 'isOnPaying' | 'reconfirm' | 'done';

/** The card that is being bought: at which shop, for whom and for how much, and how far its buyer has come. */
export class CardOrder {
  shopkey = '';
  shopdata: Shop = {};
  process: Step = 'start';
  /** A developer tries the sale out. */
  testStart = false;

  emailAddress = '';
  recipientEmailAddress = '';
  recipientName = '';
  message = '';
  senderName = '';
  /** Dollars. */
  selectedAmount = 0;

  get emailValidation() {
    return isPlainEmail(this.emailAddress);
  }

  get recipientEmailValidation() {
    return isPlainEmail(this.recipientEmailAddress);
  }

  get dedication(): Dedication {
    const { emailAddress: purchaserEmail, recipientEmailAddress, recipientName, message, senderName } = this;
    return { purchaserEmail, recipientEmailAddress, recipientName, message, senderName };
  }

  get words() {
    return wordsOf(this);
  }

  /** It is shown, but only the card's amount is charged. */
  getProcessingFee() {
    return roundToCent((this.selectedAmount * (this.shopdata.customer_options?.customerFeeRate || USUAL_FEE_RATE)) / 100);
  }
}
