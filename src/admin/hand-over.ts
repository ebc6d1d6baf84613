/*
 * Leads an administrator through giving a shop to another user: ask for a number, look it up,
 * confirm the person by name, then hand over and tell the outcome. Cancelling or failing gives
 * false, so the caller can refresh on true alone.
 */
import { type HandOverOutcome, searchedNumber } from '#records/members';
import type { AlertOptions, Messages } from '#ui';
import { type ShopMembers, tellMembersFailure } from './shop-members';

/**
 * Typed by outcome, so a new HandOverOutcome does not compile until it has a text.
 */
const OUTCOMES: Record<HandOverOutcome, string> = {
  done: 'Ownership changed now.',
  nobody: 'No user found with the number. Please try again.',
  several: "Multi users found with the number. You will need to submit 'Contact > Enquiry'.",
  holder: 'This user is the account holder already.',
};

/** Asks for the new account holder's number and, as a wrong digit finds a stranger, for their name. True when the shop is theirs now. */
export async function handOver(shopMembers: ShopMembers, messages: Messages, shopkey: string, question: AlertOptions): Promise<boolean> {
  const field = { type: 'tel', placeholder: '+61' } as const;
  const typed = await messages.prompt({ ...question, field, ok: 'Confirm', check: text => !!text.trim() });
  if (!typed) return false;
  try {
    const contact = searchedNumber(typed);
    const [found, ...others] = await messages.while(shopMembers.find(shopkey, { contact }));
    const sure = {
      header: 'Hand Over',
      subHeader: [found?.name, contact].filter(Boolean).join(' '),
      message: 'Are you sure you want to make this user the account holder?\nThe present one leaves the shop at once, on all devices.',
      ok: 'Confirm',
    };
    // There is a person to confirm just when one match is found. With none or several the call
    // goes on, and its outcome picks the message.
    if (found && !others.length && !(await messages.confirm(sure))) return false;
    const outcome = await messages.while(shopMembers.handOver(shopkey, contact));
    messages.toast(OUTCOMES[outcome]);
    return outcome === 'done';
  } catch (error) {
    tellMembersFailure(messages, 'The shop was not handed over.', error);
    return false;
  }
}
