import type { DetailPage } from './detail.page';

/** Asks whether the customer wants this shop to take online orders. True once the vote is stored. */
export async function voteForOrdering(page: DetailPage): Promise<boolean> {
  const wanted = await page.messages.confirm({
    subHeader: 'Not ready to app order',
    message: 'Would you like to vote to enable app order?',
    cancel: 'Not now',
    ok: 'Yes, Let me vote',
  });
  if (!wanted) return false;

  const voter = page.gv.user?.uid ?? page.gv.tid;
  const outcome =
    voter &&
    (await page.db
      .merge(`list/${page.shopkey}/wannaOrderHere/${voter}`, { vote: Date.now() })
      .catch(error => console.warn('The vote was not stored.', error)));
  if (outcome === 'stored') page.presentToast('Thanks for your vote', 'dark');
  else page.presentToast('Sorry, Please try later');
  return outcome === 'stored';
}
