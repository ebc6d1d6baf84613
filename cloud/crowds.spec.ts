// Honest people who come in crowds, all behind one address. None of them may hear of a limit.
import { randomUUID } from 'node:crypto';
import { request } from 'node:http';
import { expect, it, onTestFinished, vi } from 'vitest';
import { DAY_MS, HOUR_MS, type Shop, ShopStatus } from '#records';
import { type TestCard, testCards } from '#records/payment';
import { line, menuItem, order, shop } from '#testing/records';
import { toWrite, type WriteKind } from './firestore/plain';
import { serverTime } from './functions/documents';
import { projectWith, send } from './services.fixture';

/**
 * Starts all calls together instead of one after another; the results keep the order of `at`.
 */
const times = <Result>(count: number, each: (at: number) => Promise<Result>) =>
  Promise.all(Array.from({ length: count }, (_, at) => each(at)));

/** A shop with a crowd at its door. */
async function cafe(settings: Shop = {}, more: Record<string, object> = {}) {
  // `settings` and `more` come last, so a crowd can override the shop's fields, as the pending
  // shop does, or add documents.
  const world = await projectWith({
    'list/cafe': shop({ uid: 'olive', members: ['sam'], POS_options: { QRcallattendant: true }, ...settings }),
    'list/cafe/menu/latte': menuItem(),
    'user/olive': { shopkey: 'cafe' },
    'user/sam': { shopkey: 'cafe' },
    ...more,
  });
  const { cloud, project, headersOf, functionPath } = world;
  const root = `projects/${project}/databases/(default)`;
  // Every request carries the same forwarded address, whoever signs it, so a limit by address sees
  // the whole crowd as one caller.
  const ask = (path: string, body: object | string, who: string) =>
    send(cloud.port, path, { headers: { ...headersOf(who), 'x-forwarded-for': '203.0.113.9' }, body });
  return {
    ...world,
    call: async (name: string, body: object, who = 'guest') => {
      // A failure is returned as its text instead of thrown, so the final check can show all
      // refusals of a crowd together.
      const { status, text } = await ask(functionPath(name), body, who);
      return status === 200 ? 'done' : text;
    },
    /** The channel on which a phone hears of changes, for as long as the test lasts. Tells whether it was ended. */
    listen: async () => {
      // A channel takes two requests: the first returns a session id in a header, and a GET with
      // that id then stays open for the changes.
      const channel = `/google.firestore.v1.Firestore/Listen/channel?VER=8&database=${root}`;
      const opened = await ask(channel, 'count=0', 'guest');
      const path = `${channel}&SID=${String(opened.headers['x-http-session-id'])}`;
      // An object rather than a boolean, so that the caller sees a change made after `listen` has
      // returned.
      const heard = { isEnded: false };
      // Without a shared agent, each hanging request has a connection of its own. Its data are
      // read and dropped by `resume`, since an unread response would not get to its `close`.
      const hanging = request({ host: '127.0.0.1', port: cloud.port, path, headers: { 'x-forwarded-for': '203.0.113.9' }, agent: false });
      hanging.on('response', response => response.resume().on('close', () => (heard.isEnded = true))).end();
      onTestFinished(() => void hanging.destroy());
      return heard;
    },
    // Goes through the REST commit under the name of `who`, not straight into the store as the
    // documents from `cafe` do, so the cloud handles it like a client's write.
    write: async (path: string, data: object, who = 'guest', kind: WriteKind = 'set') => {
      const { status, text } = await ask(
        `/v1/${root}/documents:commit`,
        { writes: [toWrite(kind, `${root}/documents/${path}`, data)] },
        who,
      );
      return status === 200 ? 'done' : text;
    },
  };
}

/**
 * Both ids are new for each call, so no payment can be taken for a repeat of another.
 */
const byCard = (card: TestCard) => ({
  id: randomUUID(),
  attempt: randomUUID(),
  orderdata: order({ shopkey: 'cafe' }),
  statedata: {
    paymentMethod: { type: 'scheme', encryptedCardNumber: `test_${testCards[card].number}` },
    amount: 450,
    shopperEmail: 'guest@example.com',
  },
});

const requested = (at: number) => ({
  shopkey: 'cafe',
  shopname: 'Cafe',
  state: 1,
  name: `Room ${at}`,
  contact: '0412',
  email: 'guest@example.com',
  note: '',
  adults: 4,
  children: 0,
  bookby: { uid: null, name: null, shopmember: false },
  bookingdate: { text: 'Tomorrow', value: Date.now() + DAY_MS, endvalue: Date.now() + DAY_MS + HOUR_MS },
});

/**
 * Serves as the marker too, by which the outbox is searched for the mails.
 */
const account = 'Please send the deposit to BSB 064-000, account 1234 5678.';

/**
 * Each crowd sets up its own cafe and returns its answers, in which anything but "done" counts as
 * a complaint.
 */
const crowds: Record<string, () => Promise<string[]>> = {
  async "a festival's truck: 400 card orders an hour for eight hours, and six of a hundred cards are refused"() {
    const { call } = await cafe();
    onTestFinished(() => void vi.useRealTimers());
    const answers: string[] = [];
    for (let hour = 0; hour < 8; hour++) {
      // The remainders 0 to 5 of each hundred get the refused card: 24 of 400. Those must answer
      // "done" as well, because a card's refusal is no failure of the request.
      answers.push(...(await times(400, at => call('adyCheckout', byCard(at % 100 < 6 ? 'refused' : 'authorised')))));
      // Only `Date` is faked, so sockets and timers run on. From the second round, `Date.now()` is
      // already the faked time, so the hours add up.
      vi.useFakeTimers({ toFake: ['Date'], now: Date.now() + HOUR_MS });
    }
    return answers;
  },

  async "a stadium's interval: 600 card orders at once, of which some wait for their banks' checks"() {
    const { call } = await cafe();
    // Every third card is challenged: 200 of the 600.
    return times(600, at => call('adyCheckout', byCard(at % 3 ? 'authorised' : 'challenged')));
  },

  async 'a wedding: 700 phones at 150 tables with codes, of which four in a hundred are mistyped; each orders, and some call staff'() {
    const codes = Array.from({ length: 150 }, (_, at) => [`list/cafe/tableOrder/${at + 1}`, { pwd: '4711' }]);
    const { call, write, listen } = await cafe({ setTableorderPassword: true }, Object.fromEntries(codes));
    // All 700 channels are open before anybody orders, so the orders run while the channels hang.
    const phones = await times(700, listen);
    return (
      await times(700, async phone => {
        // Phones 0, 150, 300, 450 and 600 share table 1. Tables 1 to 100 get five phones each, the
        // others four.
        const tableno = 1 + (phone % 150);
        const check = (code: string) => call('checkPasscode', { data: { shopkey: 'cafe', tableno, code } });
        // Phones 0, 25, 50 and so on mistype first, 28 in all. Even the wrong code must answer
        // "done", and it is awaited before the right one is sent.
        const answers = phone % 25 ? [] : [await check('4712')];
        answers.push(await check('4711'));
        const orderdata = order({ shopkey: 'cafe', tableno, item: [line(), line()] });
        answers.push(await call('newOrderSupport', { id: randomUUID(), orderdata, tblpwd: '4711' }));
        if (phones[phone].isEnded) answers.push('The menu is no longer followed.');
        if (phone % 10 === 0) answers.push(await write(`list/cafe/tablecall/${tableno}`, { call: true, createdDate: serverTime() }));
        return answers;
      })
    ).flat();
  },

  async 'a hotel: forty rooms that each book a table at its restaurant'() {
    const { write } = await cafe();
    return times(40, at => write(`booking/${at}`, { ...requested(at), createdDate: serverTime() }));
  },

  async "a new shop's first Saturday, before it is approved: 400 orders and 400 payments"() {
    const { call, write } = await cafe({ status: ShopStatus.pending });
    return (
      await times(400, async at => {
        const [id, entry] = [`o${at}`, { type: 'Cash', received: 4.5 }];
        const tender = { orders: [id], entries: [entry], takenAt: new Date(), till: 'sam', bill: null };
        const bill = {
          shopkey: 'cafe',
          orderkey: [id],
          ordernoArr: [`${at}`],
          data: [{ item: [line()], total: 4.5, paid: [entry] }],
          tbldata: [],
        };
        // The elements are awaited in turn, so each order is there before its tender, its bill and
        // the update that marks it paid, while the 400 sales run side by side.
        return [
          await call('newOrder', { data: { id, orderdata: order({ shopkey: 'cafe', orderinfo: { paid: null } }) } }, 'sam'),
          await write(`list/cafe/tenders/t${at}`, tender, 'sam'),
          await write(`bill/b${at}`, { ...bill, createdDate: serverTime() }, 'sam'),
          await write(`order/${id}`, { 'detail.state': 0, 'orderinfo.paid': 'paid' }, 'sam', 'update'),
        ];
      })
    ).flat();
  },

  async 'a host who confirms 115 bookings in one go, with the bank account in each mail'() {
    const bookings = Array.from({ length: 115 }, (_, at) => [`booking/${at}`, requested(at)]);
    const { call, write, cloud, project } = await cafe({}, Object.fromEntries(bookings));
    // The note is written before the mail is asked for, so the mail can contain it. The bookings
    // themselves run together.
    const answers = await times(115, async at => [
      await write(`booking/${at}`, { state: 0, noteConfirmText: account }, 'sam', 'update'),
      await call('emailsend', { bookingkey: String(at) }, 'sam'),
    ]);
    // The outbox keeps the last hundred.
    expect(cloud.outbox.mails.list(project).filter(({ content }) => content.includes(account))).toHaveLength(100);
    return answers.flat();
  },
};

it.each(Object.entries(crowds))('lets %s', { timeout: 240_000 }, async (_, come) => {
  const log = vi.spyOn(console, 'warn');
  const refused = (await come()).filter(answer => answer !== 'done');
  const logged = log.mock.calls.map(String).filter(words => words.startsWith('Refused as too many'));
  // The log is checked as well, because `listen` never looks at the status of its answers, so a
  // refusal there could go unnoticed.
  expect([refused, logged]).toEqual([[], []]);
});
