import { expect, it } from 'vitest';
import type { Shop } from '#records';
import { textOf } from '../cloud/printers/read-job';
import { openWorld } from './open-world';
import { tapTopmost } from './steps';

it('an owner adds a network printer, tries it, and sees the paper on the control page', async () => {
  const world = await openWorld();
  const { jobs, address = '' } = world.cloud.paperPrinter;
  const page = await world.open('/register/printconfig', { as: 'owner', screen: 'tablet' });

  await tapTopmost(page, 'Add Printer');
  await tapTopmost(page, 'Wifi / LAN');
  await page.getByPlaceholder('Printer desc or nickname').fill('Bar');
  await page.getByPlaceholder('IP address of printer / or USB').fill(address);
  await tapTopmost(page, 'Done');
  const bar = page.getByRole('region', { name: 'Bar' });
  await bar.getByRole('switch', { name: 'Receipt' }).click();
  await bar.getByRole('button', { name: 'Test' }).click();
  await expect.poll(() => jobs.length).toBe(2);

  await tapTopmost(page, 'Save');
  const stored = () => world.documents.get<Shop>('list/wattle')?.printer_setting?.at(-1);
  await expect.poll(stored).toMatchObject({ name: 'Bar', ip: address, receipt: true });

  const control = await world.open('/control#paper');
  const paper = control.getByAltText(/Subtotal +\$45\.00/);
  await expect.poll(() => paper.evaluate((picture: HTMLImageElement) => picture.naturalWidth)).toBe(48 * 12 + 48);
});

it('an owner finds a Bluetooth printer in the shell and prints a sticker on it', async () => {
  const world = await openWorld();
  const page = await world.open('/register/printconfig', { as: 'owner', shell: 'android' });

  await tapTopmost(page, 'Add Printer');
  await tapTopmost(page, 'Bluetooth');
  await page.getByText('CB-80 Printer').click();
  await page.getByLabel('Connected').waitFor();
  await tapTopmost(page, 'Next');
  await tapTopmost(page, 'Done');
  const added = page.getByRole('region', { name: 'CB-80 Printer' });
  await added.getByRole('switch', { name: 'Sticker' }).click();
  await added.getByRole('button', { name: 'Test' }).click();

  await expect.poll(() => world.cloud.paperPrinter.jobs.flatMap(({ bytes }) => textOf(bytes))).toContain('  FLAT WHITE  ');
});

it('a docket that waits for its printer outlasts a reload, and a second tab leaves it alone', async () => {
  const world = await openWorld();
  const { paperPrinter } = world.cloud;
  await paperPrinter.switchOff();
  world.documents.update('list/wattle', { printer_autokitchen: true });
  const page = await world.open('/register/printconfig', { as: 'owner', stored: { autoorderconfirm: 2, autoorderconfirmTime: '15' } });
  world.documents.set('order/a', {
    orderinfo: { customerorder: true, orderdate: new Date(), orderno: '204518', pickup: 'dinein', paid: 'app-paid' },
    detail: { shopkey: 'wattle', state: 1, processdone: null, tableno: 7, item: [{ menuname: 'Latte', menuprice: 5.5, quantity: 1 }] },
  });
  // Only after several rounds of trying.
  await page.getByText('Print Err - Table. 7').waitFor({ timeout: 45_000 });

  const second = await page.context().newPage();
  await second.goto('/register/printconfig');
  await second.getByRole('region', { name: 'Kitchen' }).waitFor();
  await paperPrinter.switchOn();
  await page.reload();
  await page.getByRole('checkbox', { name: 'Kitchen: Table. 7, #204518' }).waitFor();
  await tapTopmost(page, 'Yes, print.');

  await expect.poll(() => paperPrinter.jobs.filter(({ bytes }) => textOf(bytes).includes('1 x Latte')).length).toBe(1);
  expect(await second.getByText('Dockets not printed').count()).toBe(0);
});
