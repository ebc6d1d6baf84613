/*
 * Drives the keypad's number rules and the kiosk page against a test project, from a guest's
 * typing to the entries and texts that come of it. openKiosk starts the page on a host device and
 * hands it out with its person and its lock, so that tests act through the page's methods and then
 * look at toasts, dialogs, stored entries or the lock. Start-up runs asynchronously, which is why
 * some expectations poll. Tests about hours set the clock before opening the kiosk, as the page
 * reads it while starting.
 */
import { describe, expect, it, onTestFinished, vi } from 'vitest';
import { DeviceLock } from '#app';
import { DeviceStorage } from '#platform';
import type { TestProject } from '#testing';
import { dinerWith, entriesIn, hostOn, hours, outboxOf, waiting } from '../diner.fixture';
import { PhonePadComponent } from '../registration/phone-pad.component';
import { type Region, Registration } from '../registration/registration';
import { QueuesystemPage } from './queuesystem.page';

/**
 * Returns once start-up has read the shop, seen by its customer type. toConfirmation relies on the
 * confirmation being step 0, which ends its loop: 1, 2, 0 without preferences, 1, 2, 3, 0 with
 * them. The number must be valid beforehand, as a complaint leaves the step unchanged and the loop
 * would never end.
 */
async function openKiosk(project: TestProject) {
  const device = await hostOn(project);
  const page = device.make(QueuesystemPage);
  page.ngOnInit();
  await expect.poll(() => page.settings.customertype).toBe('family');
  const toConfirmation = () => {
    page.form.digits = '0412345678';
    while (page.form.step) page.onNext();
  };
  return { device, page, person: device.person, lock: device.get(DeviceLock), toConfirmation };
}

/** Sets the device's clock to a time of today; it runs on from there. */
function setClock(hour: number, minute: number) {
  // Fakes nothing but Date, so that polling and promises keep running on real timers. A second
  // call within a test moves the clock that is already faked.
  if (!vi.isFakeTimers()) vi.useFakeTimers({ toFake: ['Date'], shouldAdvanceTime: true });
  onTestFinished(() => void vi.useRealTimers());
  vi.setSystemTime(new Date().setHours(hour, minute, 0, 0));
}

// Surplus keys are dropped: of 04123456789 the leading 0 and the eleventh key go, which leaves
// 412345678 behind +61. The last row types a number that is valid for aus, to show that validity
// depends on the region.
it.each<[Region, string, string, boolean]>([
  ['aus', '04123456789', '+61412345678', true],
  ['aus', '4123456789', '+61412345678', true],
  ['aus', '041234567', '+6141234567', false],
  ['kor', '010123456789', '+821012345678', true],
  ['kor', '0412345678', '+82412345678', false],
])('the keypad makes of %s %s the contact %s, valid: %s', (region, keys, contact, valid) => {
  const form = new Registration(region);
  for (const key of keys) form.onSelectedNumber(key);
  expect([form.party.contact, form.validePhoneNumber()]).toEqual([contact, valid]);
});

describe('the kiosk', () => {
  it('holds a guest back until number, terms and party are right', async () => {
    const { page, person } = await openKiosk(await dinerWith());
    // The entries add up on one form. The third pass has number and terms and moves on to step 2
    // without a toast, hence three toasts from four passes; the last shows that an infant alone
    // makes no party.
    for (const entered of [{}, { digits: '412345678', isUseAgree: false }, { isUseAgree: true }, { adults: 0, infants: 1 }]) {
      Object.assign(page.form, entered);
      page.onNext();
    }
    expect(person.toasts).toEqual([
      'Please enter valid phone number.',
      'Please check the required field.',
      'Please select number of people.',
    ]);
    expect(page.form.step).toBe(2);
  });

  it('makes one entry and one SMS of a registration without network, with a lost answer, and at last with one', async () => {
    const project = await dinerWith();
    const { device, page, person, toConfirmation } = await openKiosk(project);
    toConfirmation();
    await device.shell.setConnected(false);
    await page.addQueue();
    expect(await entriesIn(project)).toEqual([]);

    await device.shell.setConnected(true);
    project.misbehave('function', 'joinWaitlist', { outcome: 'cut', times: 1 });
    await page.addQueue();
    expect([person.toasts.length, page.form.loading]).toEqual([2, false]);

    // The guest changes the party between attempts. One entry with number 1 and three adults must
    // result, so the repeated registration may not add a second one beside what the cut-off call
    // left.
    page.form.adults = 3;
    // Not awaited here, because addQueue resolves after the dialog has closed, and that takes the
    // tap below.
    const registering = page.addQueue();
    expect((await person.dialog()).inputs).toMatchObject({ target: 'done', currNumber: '01', estimateTime: '10mins ' });
    await person.tapOutside();
    await registering;
    expect(await entriesIn(project)).toMatchObject([{ number: 1, adults: 3 }]);
    expect(await outboxOf(project)).toHaveLength(1);
    expect(page.form).toMatchObject({ step: 1, digits: '', adults: 1 });
  });

  it("leaves its guests no way into the staff's app by the window with the terms", async () => {
    const { device, page, lock } = await openKiosk(await dinerWith());
    const isDeviceLocked = () => device.get(DeviceStorage).get('lock_waitlist');
    const pad = device.make(PhonePadComponent, { form: page.form, atKiosk: true });
    expect(await isDeviceLocked()).toBe(null);
    pad['openPolicy']();
    expect(await isDeviceLocked()).toBe(true);

    // Unlocked in between, so that the second opening has to lock by itself and cannot lean on the
    // first.
    await lock.unlock();
    pad['openPolicy']();
    expect([lock.screen(), await isDeviceLocked()]).toEqual(['kiosk', true]);
  });

  it('takes new questions at a resume, without touching what the guest has entered', async () => {
    const project = await dinerWith({ preferenceList: ['Window'] }, {}, waiting(2));
    const { device, page, toConfirmation } = await openKiosk(project);
    page.preferences[0].on = true;
    toConfirmation();
    await project.db.update('list/diner', { 'waitconfig.preferenceList': ['Bar'], 'waitconfig.timeinterval': 5 });
    // Two parties wait, so the next one waits 3 × 5 = 15 minutes. The estimate follows the shop at
    // once, while the preferences stay as they were until the resume.
    await expect.poll(() => page.estimate).toBe(15);
    expect(page.chosenPreferences).toEqual(['Window']);

    device.shell.pause();
    device.shell.resume();
    await expect.poll(() => page.preferences).toEqual([{ name: 'Bar', on: false }]);
    expect(page.form).toMatchObject({ step: 0, digits: '0412345678', preferenceList: ['Window'] });
  });

  it("stays locked when the evening's hours have ended, and starts anew at opening time", async () => {
    // At 00:30 last night's hours still run, so there is no toast and the next start-up is due at
    // the 04:00 reset. That one falls outside the hours and complains; the one at 17:00 adds no
    // second toast.
    setClock(0, 30);
    const { page, person, lock } = await openKiosk(await dinerWith({}, { openhours: hours('PM 5:00~AM 2:00'), resettime: 4 }));
    expect([lock.screen(), person.toasts]).toEqual(['kiosk', []]);
    setClock(4, 0);
    await expect.poll(() => [lock.screen(), person.toasts]).toEqual(['kiosk', ["It's not business hours."]]);
    setClock(17, 0);
    await expect.poll(() => page.teams).toBe(0);
    expect([lock.screen(), person.toasts]).toEqual(['kiosk', ["It's not business hours."]]);
  });

  it('no longer counts at opening time who was left over from last night, also in hours that run past the reset hour', async () => {
    setClock(0, 30);
    // Created at 23:50 of the day before by the faked clock, so setClock has to come first.
    const leftOver = { shopkey: 'diner', number: 1, status: 'wait', createdate: new Date(Date.now() - 40 * 60_000) };
    const openhours = hours('PM 5:00~AM 2:00');
    const { page } = await openKiosk(await dinerWith({}, { openhours, resettime: 0 }, { 'waitinglist/p1': leftOver }));
    await expect.poll(() => page.teams).toBe(1);
    setClock(17, 0);
    await expect.poll(() => page.teams).toBe(0);
  });
});
