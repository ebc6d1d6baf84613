// Reads and checks the settings of a hosted project. hosted.example.env says what each is for.
import { SMS_SENDER_FORM } from '../../cloud/functions/sms/remote';
import { SMTP_ADDRESS } from '../../cloud/smtp';
import { cardVendorSettings, type Environment, localSettings } from '../../src/platform/environment';

type Form = [pattern: RegExp, words: string];

const project: Form = [/^[a-z][a-z\d-]{4,28}[a-z\d]$/, "a project's id"];
const word: Form = [/^[\w.:-]+$/, 'one word'];
const text: Form = [/^.+$/, 'one line'];
const domain: Form = [/^([a-z\d-]+\.)+[a-z]{2,}$/, 'a domain'];
const origin: Form = [/^https:\/\/([a-z\d-]+\.)+[a-z]{2,}$/, 'https:// and a domain, without a path'];
const address: Form = [/^https:\/\/[\w.-]+(:\d+)?(\/\S*)?$/, 'an https:// address'];

const needed = {
  PROJECT_ID: project,
  API_KEY: word,
  APP_ID: word,
  STORAGE_BUCKET: domain,
  SUPPORT_PROJECT_ID: project,
  SUPPORT_API_KEY: word,
  WEB_ORIGIN: origin,
  MAIL_DOMAIN: domain,
  SUPPORT_EMAIL: [/^[^\s@]+@[^\s@]+\.\w+$/, 'an e-mail address'],
  OPERATOR_NAME: text,
  OPERATOR_ABN: [/^(\d ?){11}$/, 'eleven digits'],
  OPERATOR_ADDRESS: text,
  // No shop can be founded before its address is found.
  MAPS_SERVER: address,
} satisfies Record<string, Form>;

const ofTheApp = {
  SHORT_LINK_DOMAIN: domain,
  DEMO_SHOP: word,
  COPIED_ORDERS_SHOP: word,
  PARTNER_VIDEO: word,
  CUSTOMER_SCREEN_VIDEO: word,
  MAPS_BROWSER_KEY: word,
  DROPIN_CLIENT_KEY: word,
  GATEWAY_PUBLIC_KEY: word,
  EFTPOS_CLIENT_KEY: text,
  PAYMENT_MODE: [/^(live(-[a-z]+)?|test)$/, '"live", "live-au" or "test"'],
  MERCHANT_ACCOUNT: word,
  WALLET_MERCHANT_ID: word,
  APPLE_PAY_MERCHANT: word,
  LOWER_FEE_SHOPS: [/^[\w-]+(, *[\w-]+)*$/, "shops' keys with commas"],
  EFTPOS_CONFIGURATION: address,
  EFTPOS_LOGS: address,
  MARKETPLACE_SIGN_IN: origin,
} satisfies Record<string, Form>;

const ofTheFunctions = {
  SMTP_SERVER: [SMTP_ADDRESS, 'smtps://host or smtp://host:port'],
  SMTP_USER: text,
  SMS_SERVER: address,
  SMS_USER: word,
  SMS_SENDER: [SMS_SENDER_FORM, 'a name of 2 to 11 characters with a letter'],
  CARD_PLATFORM: address,
  CARD_TERMINALS: address,
  CARD_GATEWAY: address,
  BALANCE_SERVER: address,
  ONBOARDING_SERVER: address,
  PAYMENT_SERVER: address,
  TEXT_AI: address,
  SPEECH_SERVER: address,
  MARKETPLACE_TOKENS: address,
  MARKETPLACE_STORES: address,
  MARKETPLACE_CLIENT: word,
} satisfies Record<string, Form>;

/** Functions need these besides their own. */
const ofBoth = ['WEB_ORIGIN', 'SHORT_LINK_DOMAIN', 'MAIL_DOMAIN', 'SUPPORT_PROJECT_ID', 'MAPS_SERVER', 'MERCHANT_ACCOUNT'];

/** Of each row, all are needed or none. */
const together = [
  ['MARKETPLACE_SIGN_IN', 'MARKETPLACE_TOKENS', 'MARKETPLACE_STORES', 'MARKETPLACE_CLIENT'],
  ['SMS_SERVER', 'SMS_USER', 'SMS_SENDER'],
  ['CARD_PLATFORM', 'DROPIN_CLIENT_KEY'],
  ['CARD_GATEWAY', 'GATEWAY_PUBLIC_KEY'],
];

export const forms = { ...needed, ...ofTheApp, ...ofTheFunctions };

/** One that is not set is the empty text. */
type HostedSettings = Record<keyof typeof forms, string>;

/** Throws with the name of every setting that is missing or malformed. */
export function checkedSettings(given: Record<string, string | undefined>): HostedSettings {
  const settings = Object.fromEntries(Object.keys(forms).map(name => [name, given[name]?.trim() ?? '']));
  const isAny = (names: string[]) => names.some(name => settings[name]);
  const account = isAny(['CARD_PLATFORM', 'CARD_TERMINALS']) ? ['MERCHANT_ACCOUNT'] : [];
  const required = [...Object.keys(needed), ...together.filter(isAny).flat(), ...account];
  const faults = Object.entries(forms).flatMap(([name, [pattern, words]]) => {
    if (!settings[name]) return required.includes(name) ? [`${name} is missing.`] : [];
    return pattern.test(settings[name]) ? [] : [`${name} must be ${words}.`];
  });
  // The vendor's command names the project that it deploys to. The app must not talk to another.
  const target = given['GCLOUD_PROJECT'];
  if (target && target !== settings['PROJECT_ID']) faults.push(`PROJECT_ID must be ${target}, the project that is deployed to.`);
  if (faults.length) throw new Error(faults.join('\n'));
  return settings as HostedSettings;
}

/** What the functions read from their environment. */
export const functionSettings = (settings: HostedSettings) =>
  Object.fromEntries(Object.entries(settings).filter(([name]) => name in ofTheFunctions || ofBoth.includes(name)));

/** Leads to none of the app's stand-ins: a vendor without a key refuses by itself. */
export function appSettings(settings: HostedSettings): Environment {
  const local = localSettings(settings.WEB_ORIGIN);
  const orAbsent = (page: string) => page || `${settings.WEB_ORIGIN}/not-connected.html`;
  const marketplacePage = (path: string) => orAbsent(settings.MARKETPLACE_SIGN_IN && settings.MARKETPLACE_SIGN_IN + path);
  const withContact = (note: string) => note.replace(local.support.email, () => settings.SUPPORT_EMAIL);
  return {
    ...local,
    servora: { projectId: settings.PROJECT_ID, apiKey: settings.API_KEY, appId: settings.APP_ID, storageBucket: settings.STORAGE_BUCKET },
    servoraSupport: { projectId: settings.SUPPORT_PROJECT_ID, apiKey: settings.SUPPORT_API_KEY },
    cloudOrigin: undefined,
    functionsBase: `https://${local.functionsRegion}-${settings.PROJECT_ID}.cloudfunctions.net`,
    relayOrigin: '',
    printerRelay: '',
    payments: {
      ...local.payments,
      ...cardVendorSettings({ dropin: settings, gateway: settings }),
      eftpos: 'vendor',
      eftposKey: settings.EFTPOS_CLIENT_KEY,
      lowerFeeRateShops: settings.LOWER_FEE_SHOPS.match(/[\w-]+/g) ?? [],
      eftposConfiguration: orAbsent(settings.EFTPOS_CONFIGURATION),
      eftposLogs: orAbsent(settings.EFTPOS_LOGS),
    },
    invoice: { contact: `hello@${settings.MAIL_DOMAIN}` },
    operator: { legalName: settings.OPERATOR_NAME, abn: settings.OPERATOR_ABN, address: settings.OPERATOR_ADDRESS },
    marketplace: {
      clientId: settings.MARKETPLACE_CLIENT,
      signInAddress: marketplacePage('/oauth/v2/authorize'),
      signOutAddress: marketplacePage('/v2/logout'),
    },
    video: { ...local.video, partnerVideoId: settings.PARTNER_VIDEO, customerScreenVideoId: settings.CUSTOMER_SCREEN_VIDEO },
    support: {
      email: settings.SUPPORT_EMAIL,
      contactNote: { eng: withContact(local.support.contactNote.eng), kor: withContact(local.support.contactNote.kor) },
    },
    googleMapsAPIKey: settings.MAPS_BROWSER_KEY,
    copiedOrdersShopkey: settings.COPIED_ORDERS_SHOP || local.copiedOrdersShopkey,
    demoShopkey: settings.DEMO_SHOP || local.demoShopkey,
    shortLinkDomain: settings.SHORT_LINK_DOMAIN || new URL(settings.WEB_ORIGIN).host,
  };
}
