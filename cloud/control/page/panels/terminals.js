import { button, clock, code, element, empty, quiet, table, tag } from '../elements.js';

export const title = 'Card terminals';
export const about =
  'Payments and refunds wait here for the customer. After “Answer late” the till can no longer call one off, and it waits until you answer it.';

const keys = {
  approve: 'Approve',
  decline: 'Decline',
  late: 'Answer late',
  noResult: 'Answer without result',
  incomplete: 'Approve without receipt',
  never: 'Never answer',
};

function amountOf({ PaymentRequest, ReversalRequest }) {
  const dollars = PaymentRequest?.PaymentTransaction.AmountsReq.RequestedAmount ?? ReversalRequest.ReversedAmount;
  return dollars ? `$${dollars.toFixed(2)}` : 'The whole payment';
}

export const show = (waiting, act) =>
  waiting.length
    ? table(waiting, {
        Time: ({ time }) => clock(time),
        Terminal: ({ request: { MessageHeader } }) => [code(MessageHeader.POIID), quiet(MessageHeader.SaleID)],
        Request: ({ request, isLate }) => [tag(request.PaymentRequest ? 'Payment' : 'Refund'), isLate && quiet('Cannot be called off')],
        Amount: ({ request }) => element('b', {}, amountOf(request)),
        '': ({ id }) =>
          element(
            'div.spread',
            { style: 'flex-wrap: wrap; justify-content: start' },
            Object.entries(keys).map(([key, text]) => button(text, () => act('press', { id, key }))),
          ),
      })
    : empty('No till is waiting for a terminal.');
