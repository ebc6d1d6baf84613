import { expect, it, vi } from 'vitest';
import { type DepositCharge, finishDeposits } from '../functions/bookings/deposits/ledger';
import { projectWith } from '../services.fixture';
import { absentServices } from './not-connected';

it('leaves no deposit open that a gateway would take once it is connected', async () => {
  const path = 'server/payments/deposits/k';
  const { cloud, project, documents } = await projectWith({
    [path]: {
      attempt: 'one',
      status: 'presented',
      createdDate: new Date(),
      cents: 1000,
      booking: { shopkey: 'cafe' },
      source: { token: 'src_authorised_x' },
    },
  });
  const resources = cloud.runner.resources(project);
  const told = vi.spyOn(console, 'error').mockReturnValue();
  await finishDeposits.run({ ...resources, ...absentServices });
  expect(told).toHaveBeenCalledWith(expect.anything(), expect.objectContaining({ message: expect.stringContaining('is not connected') }));
  await finishDeposits.run(resources);
  expect([documents.get<DepositCharge>(path)?.status, documents.get('booking/k')]).toEqual(['cancelled', undefined]);
});
