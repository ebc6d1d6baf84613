import { checksPath, docIn, sumOf, type Tender } from '#records';
import { givenBackTwiceText, isOff, type TakenTender } from '#records/tenders';
import { serverTime, type Writer } from '../../documents';
import type { Resources } from '../../function';
import { ordersOf } from './reading';

/** Every board shows it until somebody has tapped "OK". A later message about the same payment or bill takes its place. */
export const tellStaff = <Done>(writer: Writer<Done>, shopkey: string, id: string, message: string) =>
  writer.set(docIn(checksPath(shopkey), id), { message, createdDate: serverTime() });

/** Two tills may have given back the same money. */
export async function checkRefunds(shopkey: string, before: Tender, after: TakenTender, { documents }: Resources) {
  const twice = givenBeyond(after);
  if (twice <= givenBeyond(before)) return;
  const orders = await ordersOf(documents, shopkey, after.orders);
  await tellStaff(
    documents,
    shopkey,
    after.id,
    givenBackTwiceText(
      twice,
      orders.flatMap(order => order?.orderinfo.orderno ?? []),
    ),
  );
}

/** Known refunds go with a payment that is taken off. */
function givenBeyond(tender: Tender) {
  const { entries, refunds = {}, off } = tender;
  const given = Object.entries(refunds).filter(([key]) => !isOff(tender) || !off!.knew.includes(key));
  return Math.max(sumOf(given, ([, { amount }]) => amount) - (isOff(tender) ? 0 : sumOf(entries, ({ received }) => received)), 0);
}
