/*
 * Tests the staff's console, the setup wizard and the SMS balance against a test project whose
 * database, texts and limits can be read and made to fail. `openConsole` starts a page on a device
 * of its own, so two calls on one project act as two consoles that compete for the same parties.
 * Most checks poll, because a write comes back to the page through its subscriptions and not as a
 * return value. What staff get to see is read from the device's `person`, and what guests are sent
 * from the outbox.
 */
import { describe, expect, it, onTestFinished, vi } from 'vitest';
import { AuthDataService } from '#app';
import { type Shop, WAITS_NO_MORE } from '#records';
import type { TestProject } from '#testing';
import { type ControlTarget, QueueControlModal } from '../cnc/cnc.page';
import { dinerWith, hostOn, outboxOf, waiting } from '../diner.fixture';
import { messagesOf } from './balance/balance';
import { SmsBalanceComponent } from './balance/sms-balance.component';
import { formatContact } from './lists/rows';
import { QueueSettingPage } from './setting.page';
import { withInfantsUpTo } from './wizard/choices';
import { WizardComponent } from './wizard/wizard.component';

async function openConsole(project: TestProject) {
  const device = await hostOn(project);
  const { person } = device;
  const page = device.make(QueueSettingPage);
  page.ngOnInit();
  // `loading` falls when the first entries have arrived, so a test can index `waitingList`
  // straight away.
  await expect.poll(() => page.loading).toBe(false);
  /** Opens the control of a row; what comes back presses its main button. */
  const control = async (position: number, target: ControlTarget) => {
    // Kept without awaiting it, since it settles after the dialog has been answered, and the
    // dialog is answered further down.
    const done = page.confirm_cancel_modal(position, target);
    const modal = device.make(QueueControlModal, (await person.dialog()).inputs);
    modal.ngOnInit();
    // Presses `callQueue`, `confirmQueue` or `cancelQueue`, then hands back the pending promise.
    // Opening and pressing are two steps so that two consoles can both have a dialog open before
    // either presses; hence the double await in the tests.
    return () => (modal[`${target}Queue`](), done);
  };
  return { device, page, person, control };
}

const configOf = async ({ db }: TestProject) => (await db.get<Shop>('list/diner'))?.waitconfig;

describe('the console', () => {
  it('counts two calls, and sends the second as a recall', async () => {
    const project = await dinerWith({}, {}, waiting(3));
    const { page, control } = await openConsole(project);
    const untouched = page.waitingList[0];
    for (const calls of [1, 2]) {
      await (
        await control(1, 'call')
      )();
      await expect.poll(() => page.waitingList[1].callcount).toBe(calls);
    }
    // Position 1 is the second party: number 2, with a phone number that ends in 1 because the
    // numbers count from 0.
    const notice = { to: '+61412345671', waitnum: 2, body: expect.stringMatching(/^#2, It's your turn for the Test Diner\.\n\nIf we/) };
    expect(await outboxOf(project)).toMatchObject([
      { ...notice, type: 'call' },
      { ...notice, type: 'recall' },
    ]);
    // Compares identity, not content: a party that did not change must keep its row object while
    // its neighbour is updated twice.
    expect(page.waitingList[0]).toBe(untouched);
  });

  it('leaves a party that another console has seated meanwhile, and sends it nothing', async () => {
    const project = await dinerWith({}, {}, waiting(1));
    const [one, other] = await Promise.all([openConsole(project), openConsole(project)]);
    // Both dialogs are open while the party still waits. The seating is pressed first, so the
    // cancel has to find out at its own write that it comes too late.
    const [seat, cancel] = await Promise.all([one.control(0, 'confirm'), other.control(0, 'cancel')]);
    await seat();
    await cancel();
    expect(await project.db.get('waitinglist/p1')).toMatchObject({ status: 'confirm' });
    expect([await outboxOf(project), other.person.toasts]).toEqual([[], ['Number 01 is no longer waiting.']]);
  });

  it('tells a cancelled party, also when the answer is lost, the SDK asks again, and then the connection breaks', async () => {
    const project = await dinerWith({}, {}, waiting(1));
    const { device, person, control } = await openConsole(project);
    // Bound before the spy goes in, otherwise the mock would call itself.
    const transaction = device.db.transaction.bind(device.db);
    // Runs the same work twice and drops the first result, as if its answer had been lost. The
    // second run therefore meets a party that is already cancelled, and the connection is cut
    // before the outcome is returned. The cancel has to recognise its own move: one text in the
    // outbox and no toast.
    vi.spyOn(device.db, 'transaction').mockImplementationOnce(async work => {
      await transaction(work);
      const outcome = await transaction(work);
      await device.db.setConnected(false);
      return outcome;
    });
    await (
      await control(0, 'cancel')
    )();
    expect([await outboxOf(project), person.toasts]).toEqual([[expect.objectContaining({ type: 'cancel' })], []]);
  });

  it('cancels a party whose number cannot be texted, and says so', async () => {
    const project = await dinerWith({}, {}, waiting(1));
    await project.db.update('waitinglist/p1', { contact: 'no phone' });
    const { person, control } = await openConsole(project);
    await (
      await control(0, 'cancel')
    )();
    // The cancel is stored although no text can go; the failure shows as a toast and leaves the
    // outbox empty.
    expect(await project.db.get('waitinglist/p1')).toMatchObject({ status: 'cancel' });
    expect([await outboxOf(project), person.toasts]).toEqual([[], [expect.stringMatching(/^The SMS to number 01 was not sent/)]]);
  });

  it('says so when the carrier does not take the text of a call', async () => {
    const project = await dinerWith({}, {}, waiting(1));
    const { page, person, control } = await openConsole(project);
    // Rejects one send, so the first call's text fails and the second goes through. The alert list
    // must be the same after both rounds, which shows that the failure is told once and not again
    // with the next call.
    vi.spyOn(project.cloud.runner.resources(project.id).sms, 'send').mockRejectedValueOnce(new Error('Not in service'));
    for (const calls of [1, 2]) {
      await (
        await control(0, 'call')
      )();
      await expect.poll(() => page.waitingList[0].callcount).toBe(calls);
      await expect
        .poll(() => person.alerts)
        .toEqual(['SMS not sent\nThe SMS to number 1 (+61412345670) was not sent. Please look for them.']);
    }
  });

  it('asks nobody to look for a party that was seated before its text could go', async () => {
    const project = await dinerWith({}, {}, waiting(2));
    const { person, control } = await openConsole(project);
    const { runner, firestore } = project.cloud;
    const documents = firestore.project(project.id);
    // Both come at once from a tablet that was offline.
    documents.update('waitinglist/p1', { status: 'call', calldate: new Date(), notice: 'call', moveId: documents.newId() });
    documents.update('waitinglist/p1', { status: 'confirm', notice: null });
    // Waits until the text of the first party has been given up for this reason, so that its
    // failure is on record before the next call is made.
    await expect.poll(async () => (await outboxOf(project))[0]?.failure).toBe(WAITS_NO_MORE);
    // A second failure that does deserve an alert. Once it has appeared, a count of one proves
    // that the first party's failure raised none, which an empty list alone could not show.
    vi.spyOn(runner.resources(project.id).sms, 'send').mockRejectedValueOnce(new Error('Not in service'));
    await (
      await control(0, 'call')
    )();
    await expect.poll(() => person.alerts.at(-1)).toContain('number 2');
    expect(person.alerts).toHaveLength(1);
  });

  it('says so when a party has had twenty texts today', async () => {
    const project = await dinerWith({}, {}, waiting(1));
    const { person, control } = await openConsole(project);
    const { limits } = project.cloud.runner.resources(project.id);
    // Uses up the day's twenty without sending any, so the list of sent texts can be expected to
    // be empty at the end.
    await limits.spend('waitlist texts to a number', 'diner', '+61412345670', 20);
    await (
      await control(0, 'call')
    )();
    await expect.poll(() => person.alerts).toEqual([expect.stringContaining('+61412345670) was not sent.')]);
    expect(project.cloud.outbox.sms.list(project.id)).toEqual([]);
  });

  it('goes on to the new business day by itself; the old one can be looked at, but not called', async () => {
    const { device, page } = await openConsole(await dinerWith({}, {}, waiting(2)));
    expect([page.canCall, device.get(AuthDataService).codes?.password_manage]).toEqual([true, '1234']);
    // Fakes the date alone: timers keep running, and the polls and the page's own waiting still
    // work. The clock jumps by 24 hours, which puts both parties on the day before.
    vi.useFakeTimers({ toFake: ['Date'], now: Date.now() + 86_400_000 });
    onTestFinished(() => void vi.useRealTimers());
    await expect.poll(() => [page.waitingList.length, page.isToday]).toEqual([0, true]);
    page.prevDay();
    // The two parties are back in view, but `canCall` is false because the viewed day is no longer
    // today.
    await expect.poll(() => [page.waitingList.length, page.canCall]).toEqual([2, false]);
  });

  it.each([
    ['stays open', {}, [1]],
    ['has closed', { openhours: [] }, []],
  ])('still lists a party that came before the reset hour, if the shop %s', async (_why, shop, numbers) => {
    // The reset is at the current full hour, less than 60 minutes ago, so 90 minutes back is
    // before it at whatever minute the test runs: at 14:20 the day began at 14:00 and the parties
    // came at 12:50.
    const before = { shopkey: 'diner', createdate: new Date(Date.now() - 90 * 60_000) };
    const project = await dinerWith(
      {},
      { resettime: new Date().getHours(), ...shop },
      { 'waitinglist/p1': { ...before, number: 1, status: 'wait' }, 'waitinglist/p2': { ...before, number: 2, status: 'confirm' } },
    );
    const { page } = await openConsole(project);
    // Number 2 was seated before the reset and is not listed in either case. Number 1 still waits,
    // and stays listed unless the shop has no opening hours.
    expect([page.waitingList.map(({ number }) => number), page.tableInList, page.canCall]).toEqual([numbers, [], true]);
  });

  it.each([
    ['+61412345678', '0412 345 678'],
    ['+821012345678', '+82 10 1234 5678'],
    ['ask Kim', 'ask Kim'],
  ])('writes %s as %s', (stored, shown) => expect(formatContact(stored)).toBe(shown));
});

describe('the wizard', () => {
  it('sets a new shop up', async () => {
    const project = await dinerWith(null);
    const { device, page, person } = await openConsole(project);
    expect([page.isFirst, page.isFirstStart]).toEqual([true, true]);
    const wizard = device.make(WizardComponent);
    wizard.choices.waitIntervalWork = 'fixed';
    // Not awaited, as it waits for the tap on the next line.
    void wizard.selectTimeInterval();
    await person.tap('10 minutes');
    wizard.onCustomerType(wizard.selectedType);
    // Window and the first Spicy are taken. The second Spicy and the two letters of "ab" are
    // refused, each with its toast.
    for (const name of ['Window', 'Spicy', 'Spicy', 'ab']) {
      wizard.newPreference = name;
      wizard.enterNewPref();
    }
    // Index 1 is Spicy. Switched off, it is left out of the stored list, where Window remains.
    wizard.choices.preferences[1].on = false;
    wizard.savePreference();
    // Refused with a toast, which is why `useSMSalert` is still expected to be true below.
    wizard.toggleUseSMS();
    wizard.choices.SMSalertLevel = '2';
    await page.onDone(wizard.choices);

    expect(person.toasts).toEqual([
      'Spicy exists in the list',
      'Too short preference name',
      'SMS for waitlist can not be disabled.',
      'Saved waiting list setting',
    ]);
    expect(await configOf(project)).toMatchObject({
      waitIntervalWork: 'fixed',
      timeinterval: 10,
      customertype: 'family',
      preferenceList: ['Window'],
      SMSalertLevel: '2',
      useSMSalert: true,
      waitable: true,
      shopkey: 'diner',
      createdate: expect.anything(),
    });
    expect([page.isFirst, page.canCall]).toEqual([false, true]);
  });

  it('keeps the customer type that was tapped, also when its step is left by the heading of another', async () => {
    const project = await dinerWith({ customertype: 'family' });
    const { device, page } = await openConsole(project);
    const wizard = device.make(WizardComponent, { stored: page.shop?.data.waitconfig });
    wizard.selectCustomerType('adultonly');
    // Leaves the step by the heading of another one, with no call that confirms the tapped type.
    wizard.stepToggler(4);
    await page.onDone(wizard.choices);
    expect(await configOf(project)).toMatchObject({ customertype: 'adultonly' });
  });

  it('stays open when the save is refused, and then keeps the settings that are not its own', async () => {
    const kept = { waitAvailable: false, waitClosedText: 'Full', bannerurls: ['a.png'] };
    const project = await dinerWith(kept);
    const { device, page, person } = await openConsole(project);
    void page.settingStart();
    await person.tap('Yes');
    const { choices } = device.make(WizardComponent, { stored: page.shop?.data.waitconfig });
    choices.timeinterval = 20;

    // Refuses writes to the shop until the returned function is called.
    const allow = project.refuse('write', 'list/diner');
    await page.onDone(choices);
    // The settings have to be back at 10, not at the refused 20, while the wizard stays open with
    // the same choices for a second try.
    await expect.poll(() => device.gv.shoptemp?.data.waitconfig?.timeinterval).toBe(10);
    expect([page.isFirst, person.toasts.at(-1)]).toEqual([true, expect.stringContaining('not saved')]);
    allow();
    await page.onDone(choices);
    expect(await configOf(project)).toMatchObject({ ...kept, timeinterval: 20 });
  });

  it('stays open when another device changes the shop, and saves what either has changed', async () => {
    const project = await dinerWith({ timeinterval: 10, preferenceList: [] });
    const { device, page, person } = await openConsole(project);
    void page.settingStart();
    await person.tap('Yes');
    const wizard = device.make(WizardComponent, { stored: page.shop?.data.waitconfig });
    wizard.choices.timeinterval = 20;
    wizard.newPreference = 'Window';
    wizard.enterNewPref();
    // Overlaps with the wizard in one field and not in the other: `timeinterval` was changed on
    // both sides, `customertype` just here.
    await project.db.update('list/diner', { 'waitconfig.customertype': 'adultonly', 'waitconfig.timeinterval': 15 });
    await expect.poll(() => page.settings.timeinterval).toBe(15);
    expect(page.isFirst).toBe(true);

    // The component stands alone in this test, so the changed config is handed over by hand. It
    // must not overwrite the 20 and the new preference, while the untouched customer type follows
    // the other device.
    wizard.stored = page.shop?.data.waitconfig;
    wizard.finish();
    await page.onDone(wizard.choices);
    expect(await configOf(project)).toMatchObject({ customertype: 'adultonly', timeinterval: 20, preferenceList: ['Window'] });
    expect(page.isFirst).toBe(false);
  });

  // Children start one year after the infants end: infants up to 4 move 3-12 to 5-12. Up to 5, the
  // range 4-5 would end before its new start of 6, so its end moves to 7. Without a range, infants
  // up to 2 give 3-12.
  it.each([
    [4, { start: 3, end: 12 }, { start: 5, end: 12 }],
    [5, { start: 4, end: 5 }, { start: 6, end: 7 }],
    [2, null, { start: 3, end: 12 }],
  ])('with infants up to %i turns the children %o into %o', (end, childrenAgeRange, moved) =>
    expect(withInfantsUpTo(end, { childrenAgeRange, infantsAgeRange: null }).childrenAgeRange).toEqual(moved),
  );
});

describe('the SMS balance', () => {
  // Turns each pair of time and type into a stored message, with its index as the id. The shop's
  // data goes to the component directly and not into the database.
  async function balanceOf(sent: [time: Date, type?: string][], data: Shop = {}) {
    const messages = sent.map(([createdDate, type], at) => [
      `sms/${at}`,
      { shopkey: 'diner', from: 'SERVORA', to: '+61412345678', createdDate, sentDate: createdDate, type },
    ]);
    const device = await hostOn(await dinerWith({}, {}, Object.fromEntries(messages)));
    return { balance: device.make(SmsBalanceComponent, { shop: { id: 'diner', data } }), person: device.person };
  }

  it('charges registrations and first calls only', async () => {
    // Recall, cancel and marketing are free. The three that remain, one of them without a type,
    // cost 0.12 each: 3 x 0.12 = 0.36.
    const { balance } = await balanceOf(['waitin', 'call', undefined, 'recall', 'cancel', 'marketing'].map(type => [new Date(), type]));
    await balance.smsBalanceButtonClick();
    expect([balance.smsBalanceChange, balance.smsBalanceDataByDay[0]]).toMatchObject(['0.36', { count: 3, charge: 0.36 }]);
  });

  it("does not fetch the messages of the shop's campaigns", async () => {
    const sent = { shopkey: 'diner', createdDate: new Date() };
    const outbox = { 'sms/notice': { ...sent, from: 'SERVORA' }, 'sms/offer': { ...sent, from: 'Test Diner', type: 'marketing' } };
    const { db } = await hostOn(await dinerWith({}, {}, outbox));
    // Lists by the query itself, without the component, so the offer must be kept out by the query
    // and not by a later filter.
    expect(await db.list(messagesOf('diner', {}, '2020-01-01', '2999-01-01'))).toMatchObject([{ id: 'notice' }]);
  });

  it("cuts a month by the shop's clock of that time of year", async () => {
    // Half an hour before July, its first moment, half a second before its end, and the first
    // moment of August. Sydney is at +10:00 in July; cut with the summer's +11:00, the month would
    // begin at 23:00 on 30 June, take in the first message and lose the third.
    const times = ['2026-06-30T23:30+10:00', '2026-07-01T00:00+10:00', '2026-07-31T23:59:59.500+10:00', '2026-08-01T00:00+10:00'];
    const { balance } = await balanceOf(
      times.map(time => [new Date(time)]),
      { timeZoneId: 'Australia/Sydney' },
    );
    balance.smsBalanceMonthButton = ['2026-07'];
    await balance.setActiveButton(0);
    const days = balance.smsBalanceDataByDay;
    // All 31 days are listed, newest first, also those without messages.
    expect([days.length, days.filter(day => day.count).map(day => day.date)]).toEqual([31, ['31 Jul 2026', '01 Jul 2026']]);
    // The buttons now show the chosen month between its two neighbours.
    expect(balance.smsBalanceMonthButton).toEqual(['2026-06', '2026-07', '2026-08']);
  });

  // The first range spans two days and is still refused for the 100 days, so that limit is not the
  // distance between its two ends.
  it.each([
    ['2020-01-01', '2020-01-02', 'You can check for a maximum of 100 days.'],
    ['2999-01-02', '2999-01-01', 'The start date must be earlier than the end date.'],
  ])('refuses %s to %s', async (smsBalanceStartDate, smsBalanceEndDate, why) => {
    const { balance, person } = await balanceOf([]);
    // `Object.assign` returns the component itself, so the search starts with both dates set. It
    // is awaited after the tap, because the notice has to be confirmed first.
    const searching = Object.assign(balance, { smsBalanceStartDate, smsBalanceEndDate }).searchByDateRange();
    await person.tap('Confirm');
    await searching;
    expect([person.alerts, balance.smsBalanceDataByDay]).toEqual([[`Notification\n${why}`], []]);
  });
});
