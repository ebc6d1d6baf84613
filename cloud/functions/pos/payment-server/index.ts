import { shopPath } from '#records';
import { type RequestStatus, TERMINAL_PATH } from '#records/terminal';
import { notFound } from '../../../errors';
import { isId } from '../../../input';
import { requireMember, requireTill } from '../../access';
import type { CloudFunction } from '../../function';
import { madeRefunds, refundOnline } from './refunds';
import { passToTerminal, pspReferenceOf, requestPath } from './terminal';

const REFUND_PATH = /^\/live\/payment\/([^/]+)\/refund$/;

/**
 * Stands before the payment server, whose key no device may hold: `/paymentServer/{shopkey}` followed by the server's own path.
 * A message is passed on unchanged once it is known to concern that shop's money alone.
 */
export const paymentServer: CloudFunction = {
  async post(input, context) {
    const [, shopkey, path = ''] = /^\/([^/]+)(\/.*)$/.exec(context.path ?? '') ?? [];
    const [, reference] = REFUND_PATH.exec(path) ?? [];
    if (!isId(shopkey) || (path !== TERMINAL_PATH && !isId(reference))) throw notFound('The payment server has no such path.');
    await requireTill(context, shopkey);
    const { EFTPOS: terminals, POS_options } = (await context.documents.get(shopPath(shopkey))) ?? {};
    const account = { shopkey, terminals, cardSurcharge: POS_options?.cardSurcharge };
    return reference ? refundOnline(account, reference, input, context) : passToTerminal(account, input, context);
  },
};

/** For a bill that may have missed a refund. */
export const paymentRefunds: CloudFunction = {
  async call(input, context) {
    const shopkey = input.id('shopkey');
    await requireMember(context, shopkey);
    return madeRefunds(shopkey, pspReferenceOf(input.id('payment')) ?? 'none', context);
  },
};

/** For a till that lost a terminal's answer. */
export const terminalRequestStatus: CloudFunction = {
  async call(input, context): Promise<RequestStatus> {
    const shopkey = input.id('shopkey');
    await requireMember(context, shopkey);
    const request = await context.documents.get(requestPath(shopkey, input.id('serviceId')));
    return request && !request.isLost ? { answer: request.answer } : null;
  },
};
