import { inCents, orderPath } from '#records';
import { invalid } from '../../../errors';
import type { Input } from '../../../input';
import type { CloudFunction, Context } from '../../function';
import type { Card } from '../../outside';
import { paymentIntentPath } from '../../pos/payconfirm';

/**
 * Keeps the card for an order that the device is about to write, with the total that the customer has agreed to.
 * `payconfirm` charges it when the shop takes the order.
 */
export const pintent: CloudFunction = {
  async post(input, context) {
    const orderkey = input.id('orderkey');
    const agreedCents = inCents(input.number('amount', 0.01, 1e6));
    const { address, limits } = context;
    await limits.spend('writes', undefined, address);
    const card = await cardOf(input, agreedCents, context);

    await context.documents.transaction(async transaction => {
      // Once the order is written its id is no secret: the shop could raise the total, or put another card in.
      if (!(await transaction.get(orderPath(orderkey)))) transaction.set(paymentIntentPath(orderkey), { card, agreedCents, address });
    });
    return true;
  },
};

async function cardOf(input: Input, cents: number, { cards }: Context): Promise<Card> {
  const byApple = input.optionalText('type') === 'applepay';
  const source = byApple ? input.object('token').text('pk_token', 20_000) : input.text('token', 200);
  const token = await cards.readSource(source, cents);
  if (!token) throw invalid('This card cannot be used.');
  const [expiryMonth = '', expiryYear = ''] = input.optionalText('expired', 7)?.split('/') ?? [];
  return { type: byApple ? 'applepay' : 'scheme', token, lastFour: input.optionalText('last4', 4) ?? '', expiryMonth, expiryYear };
}
