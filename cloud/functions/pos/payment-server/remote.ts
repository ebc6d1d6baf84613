import { refundPath, TERMINAL_PATH } from '#records/terminal';
import { CloudError } from '../../../errors';
import type { PaymentServer } from '../../outside';

/** The real payment server. */
export function paymentServerAt({ address, key }: { address: string; key: string }): PaymentServer {
  async function post(path: string, keyHeader: string, body: object) {
    const headers = { [keyHeader]: key, 'Content-Type': 'application/json' };
    const response = await fetch(address + path, { method: 'POST', headers, body: JSON.stringify(body) });
    // An error of its own may come after the money has moved.
    const status = response.status < 500 ? 'FAILED_PRECONDITION' : 'UNAVAILABLE';
    if (!response.ok) throw new CloudError(status, `The payment server answered with status ${response.status}.`);
    // An abort is answered without a body.
    return response.json().catch(() => ({}));
  }
  return {
    terminal: request => post(TERMINAL_PATH, 'x-api-key', request),
    refund: async (payment, request) => (await post(refundPath(payment), 'Authorization', request))?.pspReference ?? request.reference,
  };
}
