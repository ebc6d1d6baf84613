// What owners do with the sales report.
import type { Page } from 'playwright-core';

export const card = (page: Page, name: string) => page.getByRole('region', { name });

/** Types how many of each note and coin are in the drawer. */
export async function count(page: Page, pieces: Record<string, number>) {
  const cashup = page.locator('app-cashup');
  for (const [name, number] of Object.entries(pieces)) await cashup.getByRole('spinbutton', { name, exact: true }).fill(String(number));
  return cashup;
}
