import type { Page } from 'playwright-core';
import { tapTopmost } from './steps';

/** In the printer settings, which are yet to be saved. */
export async function addPrinter(page: Page, name: string, address: string) {
  await tapTopmost(page, 'Add Printer');
  await tapTopmost(page, 'Wifi / LAN');
  await page.getByPlaceholder('Printer desc or nickname').fill(name);
  await page.getByPlaceholder('IP address of printer / or USB').fill(address);
  await tapTopmost(page, 'Done');
  return page.getByRole('region', { name });
}
