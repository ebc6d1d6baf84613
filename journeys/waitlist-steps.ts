// What parties and staff do at the waitlist's kiosk.
import type { Locator, Page } from 'playwright-core';
import { tap } from './steps';

/**
 * Each click is awaited, so the digits land in order, and a digit has to match exactly one key or
 * the click fails.
 */
export async function type(pad: Locator, digits: string) {
  for (const digit of digits) await pad.locator('.sv-keys button', { hasText: digit }).click();
}

export async function leaveKiosk(kiosk: Page, password: string) {
  await tap(kiosk, 'Staff Only');
  await kiosk.getByPlaceholder('Password').fill(password);
  await tap(kiosk, 'Exit');
  // The alert closes after a wrong password too, so callers check for themselves whether the kiosk
  // was left.
  await kiosk.locator('ion-alert').waitFor({ state: 'detached' });
}
