/*
 * Checks, on one date in March and one in July, that an event a tenth of a second before the
 * payout's minute still belongs to it.
 */
import { expect, it } from 'vitest';
import { isPaidOut } from '#records/payouts';
import { payoutEvent } from './payouts';

it.each(['2024-03-06', '2024-07-03'])('dates an event of %s so that the payout of 17:15 takes it until that minute', date => {
  const at = (time: string) => new Date(`${date}T${time}+10:00`);
  const isPaid = (time: string) => isPaidOut(payoutEvent('AUTHORISATION', 'P', 1000, at(time)).eventDate, at('17:15'));
  expect([isPaid('17:14:59.900'), isPaid('17:15')]).toEqual([true, false]);
});
