import { type HandOverOutcome, searchedNumber } from '#records/members';
import type { AlertOptions, Messages } from '#ui';
import { type ShopMembers, tellMembersFailure } from './shop-members';

const OUTCOMES: Record<HandOverOutcome, string> = {
  done: 'Ownership changed now.',
  nobody: 'No user found with the number. Please try again.',
  several: "Multi users found with the number. You will need to submit 'Contact > Enquiry'.",
  holder: 'This user is the account holder already.',
};

/** Asks for the new account holder's number and gives them the shop. True when it is theirs now. */
export async function handOver(shopMembers: ShopMembers, messages: Messages, shopkey: string, question: AlertOptions): Promise<boolean> {
  const field = { type: 'tel', placeholder: '+61' } as const;
  const typed = await messages.prompt({ ...question, field, ok: 'Confirm', check: text => !!text.trim() });
  if (!typed) return false;
  try {
    const outcome = await messages.while(shopMembers.handOver(shopkey, searchedNumber(typed)));
    messages.toast(OUTCOMES[outcome]);
    return outcome === 'done';
  } catch (error) {
    tellMembersFailure(messages, 'The shop was not handed over.', error);
    return false;
  }
}
