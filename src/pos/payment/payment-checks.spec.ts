import { expect, it } from 'vitest';
import { Held } from '#platform';
import { deviceOn, projectWith, shop, stamp, user } from '#testing';
import { PaymentChecks } from './payment-checks';

it.each([
  { shopowner: 'staff', isRefund: false, left: 0 },
  { shopowner: 'staff', isRefund: true, left: 1 },
  { shopowner: 'manager', isRefund: true, left: 0 },
] as const)(
  '$shopowner ends a message by "OK", unless it asks for a refund that others must make: %o',
  async ({ shopowner, isRefund, left }) => {
    const project = await projectWith({
      'list/cafe1': shop({ uid: 'olive', members: ['sam'] }),
      'user/sam': user({ shopkey: 'cafe1', shopowner }),
      'list/cafe1/checks/a': { message: '#1 is cancelled', createdDate: stamp(), isRefund },
    });
    const device = await deviceOn(project, { uid: 'sam', session: true });
    device.get(PaymentChecks).follow(new Held(), 'cafe1');
    await expect.poll(() => device.person.alerts).toHaveLength(1);
    await device.person.tap('OK');
    await device.db.delivered();
    await expect.poll(async () => (await project.db.list({ collection: 'list/cafe1/checks' })).length).toBe(left);
  },
);
