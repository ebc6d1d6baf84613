import { within } from '#platform';
import { amountText, type PaidEntry, referenceOf, shopGroupPath, shopPath, type SubBill } from '#records';
import { grandTotalOf } from '#records/bills';
import { askOnce, tellFailure } from '#ui';
import type { PayatshopPage } from '../payatshop.page';
import { tellAfterRefund } from './dialogs';

/** A refund does not wait longer than this to learn of the payment's points. */
const LOOK_UP_MS = 2000;

const earningOf = ({ loyaltyService, docket }: PayatshopPage, groupId: string | null | undefined, entry: PaidEntry) =>
  loyaltyService.findTransactionByPspReference(groupId, docket.detail.shopkey, referenceOf(entry));

/** Checks whether a paid sub-bill can earn points, and tells how many. */
export async function offerPoints(page: PayatshopPage, bill: SubBill) {
  try {
    const refusal = await whatStandsInTheWay(page, bill);
    if (refusal) await askOnce(page.held, 'points', () => page.messages.alert(refusal));
  } catch (error) {
    tellFailure(page.messages, 'The reward points could not be checked.', error);
  }
}

async function whatStandsInTheWay(page: PayatshopPage, bill: SubBill) {
  const amount = bill.total ? grandTotalOf(bill) : 0;
  const [first] = bill.paid ?? [];
  if (!first?.payResponse) return { header: "It's not available with this transaction." };
  const { shopkey } = page.docket.detail;
  const shop = first.payResponse.result === 'APPROVED' && (await page.db.get(shopPath(shopkey)));
  if (!shop) return undefined;

  const group = shop.shopGroupId ? await page.db.get(shopGroupPath(shop.shopGroupId)) : undefined;
  if (!group?.shopKeys?.includes(shopkey))
    return { header: 'Reward Setting Not Found', message: 'You need to create a shop group to use the reward feature.' };
  if (!group.loyaltyEnabled)
    return { header: 'Loyalty Feature Not Enabled', message: 'You need to enable the loyalty feature to use the reward points.' };
  if (shop.testfeature?.rewards === false) return undefined;
  const points = Math.floor(amount) * (group.rewardRate ?? 0);
  if (points <= 0) return { header: 'No Reward Points Earned', message: 'The total paid amount is not enough to earn reward points.' };
  if ((group.minimumPurchase ?? 0) > amount) return undefined;
  if (await earningOf(page, shop.shopGroupId, first)) {
    const message = 'The reward points have already been earned for this transaction.';
    return { header: 'Reward Points Already Earned', message, buttons: ['Confirm'] };
  }
  // Points are given on a customer's device, and a shop cannot register one yet.
  return {
    header: 'Reward Points',
    subHeader: `Total Paid: $${amountText(amount)} (${points}P)`,
    message: 'No devices found',
    buttons: ['Cancel'],
  };
}

/** What staff are told before they refund a payment. Whatever is wrong with the points must not stop a refund. */
export async function pointsNotice(page: PayatshopPage, entry: PaidEntry) {
  const earning = await within(LOOK_UP_MS, earningOf(page, page.shop.shopGroupId, entry)).catch(() => null);
  return earning ? 'This transaction has rewards history. It will be cancelled as well.' : '';
}

export async function cancelPointsOf(page: PayatshopPage, entry: PaidEntry, refunded: number) {
  await page.loyaltyService
    .cancelPoints(page.shop.shopGroupId, page.docket.detail.shopkey, refunded, entry.type, referenceOf(entry))
    .catch(error => tellAfterRefund(page, 'its reward points were not cancelled', error));
}
