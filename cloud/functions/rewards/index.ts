/*
 * Gathers the callable functions and the background jobs for loyalty points and gift cards into
 * one object, while their logic stays in the imported modules.
 */
import type { Backend } from '../function';
import { cancelPoints } from './cancel-points';
import { addPoints, checkPointsNumber, readPoints } from './earn-points';
import { loadGiftcard, payGiftcard, refundGiftcard, setGiftcardStatus } from './giftcard-balance';
import { deliverOwedGiftcards } from './giftcard-sales';
import { giftcardHistory, readGiftcard, shopGiftcards } from './read-giftcard';
import { returnOpenPayments } from './open-payments';
import { resendEGiftcard, sendEGiftcard, sendVerificationEmail } from './send-giftcard';

/**
 * Shorthand properties turn the imported names into keys, so renaming a handler here also changes
 * the key under which it is found.
 */
export const rewards: Backend = {
  functions: {
    checkPointsNumber,
    readPoints,
    addPoints,
    cancelPoints,
    readGiftcard,
    shopGiftcards,
    giftcardHistory,
    payGiftcard,
    loadGiftcard,
    refundGiftcard,
    setGiftcardStatus,
    sendVerificationEmail,
    sendEGiftcard,
    resendEGiftcard,
  },
  jobs: { deliverOwedGiftcards, returnOpenPayments },
};
