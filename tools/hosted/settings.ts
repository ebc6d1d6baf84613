// Reads and checks the settings of a hosted project. hosted.example.env says what each is for.
import { address, faultsIn, type Form, type Rules, text, vendorSettings, word } from '../../cloud/vendor-settings';
import { cardVendorSettings, type Environment, localSettings } from '../../src/platform/environment';

const project: Form = [/^[a-z][a-z\d-]{4,28}[a-z\d]$/, "a project's id"];
const domain: Form = [/^([a-z\d-]+\.)+[a-z]{2,}$/, 'a domain'];
const origin: Form = [/^https:\/\/([a-z\d-]+\.)+[a-z]{2,}$/, 'https:// and a domain, without a path'];

const needed = {
  PROJECT_ID: [project],
  API_KEY: [word],
  APP_ID: [word],
  STORAGE_BUCKET: [domain],
  SUPPORT_PROJECT_ID: [project],
  SUPPORT_API_KEY: [word],
  WEB_ORIGIN: [origin],
  MAIL_DOMAIN: [domain],
  SUPPORT_EMAIL: [[/^[^\s@]+@[^\s@]+\.\w+$/, 'an e-mail address']],
  OPERATOR_NAME: [text],
  OPERATOR_ABN: [[/^(\d ?){11}$/, 'eleven digits']],
  OPERATOR_ADDRESS: [text],
  // No shop can be founded before its address is found.
  MAPS_SERVER: vendorSettings.MAPS_SERVER,
} satisfies Rules;

const ofTheApp = {
  SHORT_LINK_DOMAIN: [domain],
  DEMO_SHOP: [word],
  COPIED_ORDERS_SHOP: [word],
  PARTNER_VIDEO: [word],
  CUSTOMER_SCREEN_VIDEO: [word],
  MAPS_BROWSER_KEY: [word],
  EFTPOS_CLIENT_KEY: [text],
  LOWER_FEE_SHOPS: [[/^[\w-]+(, *[\w-]+)*$/, "shops' keys with commas"]],
  EFTPOS_CONFIGURATION: [address],
  EFTPOS_LOGS: [address],
  MARKETPLACE_SIGN_IN: [origin, 'MARKETPLACE_TOKENS'],
} satisfies Rules;

/** Functions need these besides the vendors'. */
const ofBoth = ['WEB_ORIGIN', 'SHORT_LINK_DOMAIN', 'MAIL_DOMAIN', 'SUPPORT_PROJECT_ID'];

export const forms = {
  ...needed,
  ...ofTheApp,
  ...vendorSettings,
  MARKETPLACE_TOKENS: [...vendorSettings.MARKETPLACE_TOKENS, 'MARKETPLACE_SIGN_IN'],
} satisfies Rules;

/** One that is not set is the empty text. */
type HostedSettings = Record<keyof typeof forms, string>;

/** Throws with the name of every setting that is missing or malformed. */
export function checkedSettings(given: Record<string, string | undefined>): HostedSettings {
  const settings = Object.fromEntries(Object.keys(forms).map(name => [name, given[name]?.trim() ?? '']));
  const missing = Object.keys(needed).filter(name => !settings[name]);
  const faults = [...missing.map(name => `${name} is missing.`), ...faultsIn(settings, forms)];
  // The vendor's command names the project that it deploys to. The app must not talk to another.
  const target = given['GCLOUD_PROJECT'];
  if (target && target !== settings['PROJECT_ID']) faults.push(`PROJECT_ID must be ${target}, the project that is deployed to.`);
  if (faults.length) throw new Error(faults.join('\n'));
  return settings as HostedSettings;
}

/** What the functions read from their environment. */
export const functionSettings = (settings: HostedSettings) =>
  Object.fromEntries(Object.entries(settings).filter(([name]) => name in vendorSettings || ofBoth.includes(name)));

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
