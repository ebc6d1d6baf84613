import { isInDate, type VoucherRefusal, voucherRefusal, vouchersPath } from '#records';
import { requireMember } from '../access';
import type { Allowance, CloudFunction } from '../function';

const ASKED_BY_ONE: Allowance = { times: 20, minutes: 10 };

/** A shop searches its own vouchers. Of a code that is not among them it is told here why it cannot be taken, and no more. */
export const checkVoucher: CloudFunction = {
  async call(input, context): Promise<{ error: VoucherRefusal | null }> {
    const [shopkey, code] = [input.id('shopkey'), input.text('code', 100)];
    await requireMember(context, shopkey);
    await context.limits.spend(`voucher/sender/${context.sender}`, ASKED_BY_ONE);
    await context.limits.spend(`voucher/shop/${shopkey}`, ASKED_BY_ONE);
    const found = await context.documents.list({ collection: vouchersPath, where: [['code', '==', code]], limit: 10 });
    return { error: voucherRefusal(found.find(({ data }) => isInDate(data, context.now))?.data, shopkey) ?? null };
  },
};
