import { isInDate, type VoucherRefusal, voucherRefusal, vouchersPath } from '#records';
import { countedAs, requireMember } from '../access';
import type { CloudFunction } from '../function';

/** A shop searches its own vouchers. Of a code that is not among them it is told here why it cannot be taken, and no more. */
export const checkVoucher: CloudFunction = {
  async call(input, context): Promise<{ error: VoucherRefusal | null }> {
    const [shopkey, code] = [input.id('shopkey'), input.text('code', 100)];
    await requireMember(context, shopkey);
    const search = () => context.documents.list({ collection: vouchersPath, where: [['code', '==', code]], limit: 10 });
    const found = await context.limits.guess('wrong voucher codes', shopkey, await countedAs(context), search, ({ length }) => length > 0);
    return { error: voucherRefusal(found.find(({ data }) => isInDate(data, context.now))?.data, shopkey) ?? null };
  },
};
