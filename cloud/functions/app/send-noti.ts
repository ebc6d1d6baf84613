import type { Order } from '#records';
import { denied } from '../../errors';
import type { Allowance } from '../../limits';
import type { PushMessage } from '../../push/push';
import { audienceOf } from '../../push/topics';
import { type Requester, belongsToShop, actsForPlatform, profileOf, requireSignIn, uidOf } from '../access';
import type { CloudFunction } from '../function';

/** What anybody may send to a shop. The texts are fixed, so that strangers cannot write on its screens. */
const PUBLIC_NOTICES = [
  { type: 'customercall', title: 'Call attendant', body: /^from Table\. .{0,40}$/ },
  { type: 'customercall', title: 'Checkout Request', body: /^from Table\. .{0,40} - Check out!$/ },
];

const FROM_ONE_SENDER: Allowance = { times: 30, minutes: 1 };

/** Pushes a notice to the topic `uid`: a person, a shop or the administrators. */
export const sendNoti: CloudFunction = {
  get(input, context) {
    const topic = input.id('uid');
    const type = input.optionalText('type', 40);
    const message: PushMessage = {
      title: input.text('title', 500),
      body: input.optionalText('body', 3000) ?? '',
      sound: input.optionalText('sound', 40) ?? 'default',
      data: type ? { type } : {},
    };
    if (!isPublicNotice(context, topic, message)) {
      requireSignIn(context);
      if (!hasBusinessWith(context, topic)) throw denied('You cannot send notices to this topic.');
    }
    context.limit(`push/${topic}/${context.sender}`, FROM_ONE_SENDER);
    context.push.send(context.project, topic, message);
    return { sent: true };
  },
};

const isPublicNotice = (requester: Requester, topic: string, { title, body, data }: PushMessage) =>
  audienceOf(requester, topic) === 'shop' &&
  PUBLIC_NOTICES.some(notice => notice.type === data['type'] && notice.title === title && notice.body.test(body));

function hasBusinessWith(requester: Requester, topic: string): boolean {
  if (actsForPlatform(requester)) return true;
  switch (audienceOf(requester, topic)) {
    case 'everybody':
      return false;
    case 'administrators':
      return belongsToShop(requester, profileOf(requester)?.shopkey);
    case 'shop':
      return belongsToShop(requester, topic);
    case 'person':
      return topic === uidOf(requester) || hasServed(requester, topic) || deliversTo(requester, topic);
  }
}

const hasServed = (requester: Requester, customer: string) =>
  requester.documents
    .list<Partial<Order>>({ collection: 'order', where: [['orderinfo.uid', '==', customer]] })
    .some(({ data }) => belongsToShop(requester, data.detail?.shopkey));

const deliversTo = (requester: Requester, customer: string) =>
  requester.documents.list({
    collection: 'delivery',
    where: [
      ['customer.uid', '==', customer],
      ['delivery.uid', '==', uidOf(requester)],
    ],
    limit: 1,
  }).length > 0;
