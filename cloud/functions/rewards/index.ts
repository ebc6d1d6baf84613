import type { Backend } from '../function';
import { cancelPoints } from './cancel-points';
import { deliverOwedGiftcards } from './giftcard-sales';
import { readGiftcard } from './read-giftcard';
import { resendEGiftcard, sendEGiftcard, sendVerificationEmail } from './send-giftcard';

export const rewards: Backend = {
  functions: { cancelPoints, readGiftcard, sendVerificationEmail, sendEGiftcard, resendEGiftcard },
  jobs: { deliverOwedGiftcards },
};
