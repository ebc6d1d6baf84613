import { refundPath, TERMINAL_PATH } from '#records/terminal';
import { CloudError } from '../../../errors';
import type { PaymentServer } from '../../outside';

async function post(address: string, headers: Record<string, string>, body: object) {
  const request = { method: 'POST', headers: { ...headers, 'Content-Type': 'application/json' }, body: JSON.stringify(body, unlessNull) };
  const response = await fetch(address, request);
  // An error of its own may come after the money has moved.
  const status = response.status < 500 ? 'FAILED_PRECONDITION' : 'UNAVAILABLE';
  if (!response.ok) throw new CloudError(status, `The payment server answered with status ${response.status}.`);
  // An abort is answered without a body.
  return response.json().catch(() => ({}));
}

/** The messages' own rules know no null. */
const unlessNull = (_: string, value: unknown) => value ?? undefined;

/** The real payment server. */
export const paymentServerAt = ({ address, key }: { address: string; key: string }): PaymentServer => ({
  terminal: request => post(address + TERMINAL_PATH, { 'x-api-key': key }, request),
  refund: async (payment, request) =>
    (await post(address + refundPath(payment), { Authorization: key }, request))?.pspReference ?? request.reference,
});

/** The payment platform's own address for its terminals, where there is no payment server before them. */
export const terminalsAt =
  ({ terminals, key, merchantAccount }: { terminals: string; key: string; merchantAccount: string }): PaymentServer['terminal'] =>
  async request => {
    const { POIID } = request.SaleToPOIRequest.MessageHeader;
    if (!POIID) throw new CloudError('FAILED_PRECONDITION', 'This device has no terminal.');
    const device = `/v1/merchants/${merchantAccount}/devices/${encodeURIComponent(POIID)}/sync`;
    return post(terminals + device, { 'x-api-key': key }, request);
  };
