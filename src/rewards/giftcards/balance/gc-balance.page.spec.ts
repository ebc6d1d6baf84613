/*
 * Checks how the balance page counts wrong attempts, and which failures it must not hold against
 * the visitor. visitorAfter sets up a device with a given number of earlier failures and a page
 * that already knows the barcode.
 */
import { ActivatedRoute, convertToParamMap } from '@angular/router';
import { of } from 'rxjs';
import { expect, it } from 'vitest';
import { CloudFunctions, DeviceStorage } from '#platform';
import { deviceOn, projectWith } from '#testing';
import { GcBalancePage } from './gc-balance.page';

/**
 * Months count from 0, so this is 29 February 2020. Three years later that day does not exist, and
 * the expiry falls on 1 March 2023.
 */
const card = { barcodeNumber: '1234 5678', cvv: '012', isActivated: true, activatedAt: new Date(2020, 1, 29), amount: '5' };

async function visitorAfter(failure: number) {
  const project = await projectWith({ 'giftcard/g': card });
  const device = await deviceOn(project, { stored: { failure } });
  // The empty route is enough because these tests do not call ngOnInit.
  const page = device.make(GcBalancePage, { barcodeNumber: '12345678' }, [{ provide: ActivatedRoute, useValue: {} }]);
  // Object.assign returns the page itself, so the check runs on it with the new cvv.
  const check = (cvv: string) => Object.assign(page, { cvv }).checkBarcode();
  return {
    project,
    page,
    check,
    storage: device.get(DeviceStorage),
    headers: () => device.person.saw('alert').map(({ header }) => header),
  };
}

it('locks a device out for a day after twenty wrong checks, and then shows even an expired card', async () => {
  // Starting at 19, the wrong '999' is the twentieth failure, and even the right '012' is then
  // turned away.
  const { page, check, storage, headers } = await visitorAfter(19);
  await check('999');
  await check('012');
  // Moves the lock 25 hours back. The next check still gets the alert, and the one after it shows
  // the card.
  await storage.set('failureDate', new Date(Date.now() - 25 * 3_600_000));
  await check('012');
  expect([headers(), page.giftcard]).toEqual([['Barcode Check Fail', 'Barcode Check Error', 'Barcode Check Error'], undefined]);
  await check('012');
  expect([page.giftcard?.amount, page.issuedDate, page.expiredDate]).toEqual(['5', '29/02/2020', '01/03/2023']);
});

it('does not call a card wrong, nor count the check, when the cloud is away', async () => {
  const { project, check, storage, headers } = await visitorAfter(3);
  project.refuse('function', 'readGiftcard');
  await check('012');
  expect([headers(), await storage.get('failure')]).toEqual([['No answer'], 3]);
});

it("does not count a check that the cloud refuses for others' misses", async () => {
  const { project, check, storage, headers } = await visitorAfter(3);
  const stranger = (await deviceOn(project)).get(CloudFunctions);
  // Twenty misses from another device use up the card's own limit, so the cloud refuses even the
  // right code.
  for (let miss = 0; miss < 20; miss++) await stranger.call('readGiftcard', { barcodeNumber: card.barcodeNumber, cvv: '999' });
  await check('012');
  expect([headers(), await storage.get('failure')]).toEqual([['Barcode Check Error'], 3]);
});

it("keeps the link of a buyer's invoice while the cloud is away", async () => {
  const project = await projectWith({ 'giftcard/g': { ...card, uuid: 'bought' } });
  const device = await deviceOn(project);
  const allow = project.refuse('function', 'readGiftcard');
  const queryParamMap = of(convertToParamMap({ uuid: 'bought' }));
  const page = device.make(GcBalancePage, {}, [{ provide: ActivatedRoute, useValue: { queryParamMap } }]);
  page.ngOnInit();
  await expect.poll(() => device.person.saw('alert')).toHaveLength(1);
  // The cloud answers again before the tap, so the retry can only succeed if the uuid from the
  // link was kept.
  allow();
  await device.person.tap('Try again');
  await expect.poll(() => page.uuid).toBe('bought');
});
