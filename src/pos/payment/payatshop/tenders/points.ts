import { within } from '#platform';
import { amountText, type PaidEntry, referenceOf, roundToCent, type ShopGroup, shopGroupPath, shopPath, type SubBill } from '#records';
import { grandTotalOf } from '#records/bills';
import { ALREADY_EARNED, type Earning, earnPointModal, popUpModal } from '#rewards';
import { askOnce, tellFailure } from '#ui';
import type { PayatshopPage } from '../payatshop.page';
import { tellAfterRefund } from './dialogs';

/** A refund does not wait longer than this to learn of the payment's points. */
const LOOK_UP_MS = 2000;

interface Refusal {
  header: string;
  message?: string;
  buttons?: string[];
}

const NOT_AVAILABLE: Refusal = { header: "It's not available with this transaction." };

/** Staff are told the fraction too, which the customer does not get. */
const pointsOffered = (amount: number, { rewardRate = 0 }: ShopGroup) => roundToCent(Math.floor(amount) * rewardRate);

const earningOf = ({ loyaltyService, docket }: PayatshopPage, groupId: string | null | undefined, entry: PaidEntry) =>
  loyaltyService.findTransactionByPspReference(groupId, docket.detail.shopkey, referenceOf(entry));

/** All that was paid on a sub-bill has earned under one of its payments, mostly the first. */
async function earnedWith(page: PayatshopPage, groupId: string | null | undefined, entry: PaidEntry, { paid = [] }: SubBill) {
  const payments = new Map([entry, ...paid].map(payment => [referenceOf(payment), payment]));
  for (const payment of groupId ? payments.values() : []) if (await earningOf(page, groupId, payment)) return payment;
  return undefined;
}

/** Checks whether a paid sub-bill can earn points, and has them collected. */
export async function offerPoints(page: PayatshopPage, bill: SubBill) {
  try {
    const found = await page.held.latest('checking points', earningOn(page, bill));
    if (!found) return;
    if ('header' in found) await askOnce(page.held, 'points', () => page.messages.alert(found));
    else if (await staffProceed(page, found)) await page.openPointEarnModal(found);
  } catch (error) {
    tellFailure(page.messages, 'The reward points could not be checked.', error);
  }
}

/** The earning, or what stands in its way. Some obstacles are not told. */
async function earningOn(page: PayatshopPage, bill: SubBill): Promise<Earning | Refusal | undefined> {
  const amount = bill.total ? grandTotalOf(bill) : 0;
  const [first] = bill.paid ?? [];
  const pspReference = first && referenceOf(first);
  if (!first?.payResponse) return NOT_AVAILABLE;
  if (first.payResponse.result !== 'APPROVED') return undefined;
  if (!pspReference) return NOT_AVAILABLE;
  const shopId = page.docket.detail.shopkey;
  const shopData = await page.db.get(shopPath(shopId));
  if (!shopData) return undefined;

  const { shopGroupId } = shopData;
  const group = shopGroupId ? await page.db.get(shopGroupPath(shopGroupId)) : undefined;
  if (!shopGroupId || !group?.shopKeys?.includes(shopId))
    return { header: 'Reward Setting Not Found', message: 'You need to create a shop group to use the reward feature.' };
  if (!group.loyaltyEnabled)
    return { header: 'Loyalty Feature Not Enabled', message: 'You need to enable the loyalty feature to use the reward points.' };
  if (shopData.testfeature?.rewards === false) return undefined;
  if (pointsOffered(amount, group) <= 0)
    return { header: 'No Reward Points Earned', message: 'The total paid amount is not enough to earn reward points.' };
  if ((group.minimumPurchase ?? 0) > amount) return undefined;
  if (await earningOf(page, shopGroupId, first))
    return { header: 'Reward Points Already Earned', message: ALREADY_EARNED, buttons: ['Confirm'] };
  return { totalPaid: amountText(amount), source: first.type, pspReference, shopId, shopData, shopGroupId, shopGroupData: group };
}

async function staffProceed({ dialogs, held }: PayatshopPage, { totalPaid, shopGroupData }: Earning) {
  const { data } = await dialogs.open(held, popUpModal, {
    title: 'Reward Points',
    content: `Total Paid: $${totalPaid} (${pointsOffered(Number(totalPaid), shopGroupData)}P)`,
    leftButtonText: 'Cancel',
    leftButtonResObject: 'cancelled',
    rightButtonText: 'Proceed',
    rightButtonResObject: 'confirmed',
  });
  return data === 'confirmed';
}

export async function collectPoints({ dialogs, held }: PayatshopPage, earning: Earning) {
  await dialogs.open(held, earnPointModal, earning);
}

/** What staff are told before they refund a payment. Whatever is wrong with the points must not stop a refund. */
export async function pointsNotice(page: PayatshopPage, entry: PaidEntry) {
  const earning = await within(LOOK_UP_MS, earnedWith(page, page.shop.shopGroupId, entry, page.bill)).catch(() => undefined);
  return earning ? 'This transaction has rewards history. It will be cancelled as well.' : '';
}

export async function cancelPointsOf(page: PayatshopPage, bill: SubBill, entry: PaidEntry, refunded: number) {
  const { loyaltyService, shop, docket } = page;
  try {
    const earned = await earnedWith(page, shop.shopGroupId, entry, bill);
    if (earned) await loyaltyService.cancelPoints(shop.shopGroupId, docket.detail.shopkey, refunded, entry.type, referenceOf(earned));
  } catch (error) {
    tellAfterRefund(page, 'its reward points were not cancelled', error);
  }
}
