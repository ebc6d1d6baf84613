import { readFileSync } from 'node:fs';
import { parseEnv } from 'node:util';
import { expect, it } from 'vitest';
import { root } from '../ready.mjs';
import { appSettings, checkedSettings, forms } from './settings';

const least = {
  PROJECT_ID: 'tills-live',
  API_KEY: 'AIza-1',
  APP_ID: '1:2:web:3',
  STORAGE_BUCKET: 'tills-live.firebasestorage.app',
  SUPPORT_PROJECT_ID: 'tills-help',
  SUPPORT_API_KEY: 'AIza-2',
  WEB_ORIGIN: 'https://order.example.com',
  MAIL_DOMAIN: 'example.com',
  SUPPORT_EMAIL: 'help@example.com',
  OPERATOR_NAME: 'Tills Pty Ltd',
  OPERATOR_ABN: '12 345 678 901',
  OPERATOR_ADDRESS: '2 Queen Street, Brisbane',
  MAPS_SERVER: 'https://maps.example.com',
};

it.each([
  [{ API_KEY: ' ', APP_ID: undefined }, /^API_KEY is missing.\nAPP_ID is missing.$/],
  [{ WEB_ORIGIN: 'https://order.example.com/' }, /^WEB_ORIGIN must be/],
  [{ PAYMENT_SERVER: 'http://pay.example.com' }, /^PAYMENT_SERVER must be/],
  [{ SMTP_SERVER: 'smtps://me:secret@mail.example.com' }, /^SMTP_SERVER must be/],
  [{ MARKETPLACE_CLIENT: 'client' }, /MARKETPLACE_TOKENS is missing/],
  [
    { SMS_SERVER: 'https://sms.example.com', SMS_SENDER: 'Tills and more' },
    /^SMS_USER is missing: SMS_SERVER needs it.\nSMS_SENDER must be/,
  ],
  [
    { CARD_PLATFORM: 'https://pay.example.com/checkout/v71' },
    /^MERCHANT_ACCOUNT is missing: .*\nDROPIN_CLIENT_KEY is missing: CARD_PLATFORM needs it.$/,
  ],
  [{ GCLOUD_PROJECT: 'tills-trial' }, /^PROJECT_ID must be tills-trial/],
])('stops at %j, and names the setting', (change, fault) => expect(() => checkedSettings({ ...least, ...change })).toThrow(fault));

it('leaves nothing of the local cloud or its stand-ins in the app', () =>
  expect(JSON.stringify(appSettings(checkedSettings(least)))).not.toMatch(
    /"local"|localhost|servora\.example|cloudOrigin|\/relay|example\.com\/servora|Example Street/,
  ));

it('has every setting in the example file', () =>
  expect(Object.keys(parseEnv(readFileSync(`${root}/hosted.example.env`, 'utf8'))).sort()).toEqual(Object.keys(forms).sort()));
