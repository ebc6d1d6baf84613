import { castVote } from '../votes';

/** Asks whether the customer wants this shop to take online orders. True once the vote is cast. */
export async function voteForOrdering(services: Parameters<typeof castVote>[0], shopkey: string): Promise<boolean> {
  const wanted = await services.messages.confirm({
    subHeader: 'Not ready to app order',
    message: 'Would you like to vote to enable app order?',
    cancel: 'Not now',
    ok: 'Yes, Let me vote',
  });
  return wanted && castVote(services, shopkey, 'Thanks for your vote');
}
