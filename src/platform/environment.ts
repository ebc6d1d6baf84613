import storeAddresses from '../static/store-addresses.json';

/** How the SDK reaches one cloud project. */
interface ProjectSettings {
  apiKey: string;
  projectId: string;
  authDomain?: string;
  databaseURL?: string;
  storageBucket?: string;
  messagingSenderId?: string;
  appId?: string;
  measurementId?: string;
}

/** The settings of an app that is served by the local cloud at `origin`. Those of a hosted project are made of them in `tools/hosted/`. */
export function localSettings(origin: string, projectId = 'servora') {
  const project = (id: string): ProjectSettings => ({ apiKey: id, projectId: id, appId: 'local', storageBucket: id });
  const region = 'australia-southeast1';
  return {
    production: true,
    /** All business data. */
    servora: project(projectId),
    /** The help chat's data. */
    servoraSupport: project(`${projectId}-support`),
    supportInstanceName: 'servoraSupport',
    /** Where the SDK finds database, sign-in, files and callables. Without it, it goes to the hosted services. */
    cloudOrigin: origin as string | undefined,
    functionsRegion: region,
    /** The HTTPS functions are paths under this address. */
    functionsBase: `${origin}/${projectId}/${region}`,
    /** A relayed request goes to this address, "/", then the full address of its target. Without it, straight there. */
    relayOrigin: `${origin}/relay`,
    /** The WebSocket through which a browser reaches network printers. The shell needs none, and a hosted project has none. */
    printerRelay: `${origin.replace(/^http/, 'ws')}/printers/relay`,
    /** `iosStore`, `androidStore` and `webHome`. They stand in a file that the store redirect page reads too. */
    ...storeAddresses,
    /** The store redirect page, which people pass on to share the app. */
    shareAddress: `${origin}/app.html`,
    /** The privacy policy; with "?tgt=tc", the terms. */
    policyAddress: `${origin}/policy.html`,
    /** The payment platform's drop-in, the card gateway and the EFTPOS client: each the vendor's own, or a stand-in without internet. */
    payments: {
      dropin: 'local' as 'local' | 'vendor',
      dropinEnvironment: 'live',
      clientKey: 'local',
      merchantAccount: 'ServoraAU',
      walletEnvironment: 'PRODUCTION',
      walletMerchantId: 'local',
      gateway: 'local' as 'local' | 'vendor',
      gatewayScript: 'https://js.stripe.com/v3/',
      gatewayHome: 'https://stripe.com',
      gatewayKey: 'local',
      applePayMerchant: 'merchant.example.servora',
      eftpos: 'local' as 'local' | 'vendor',
      eftposScript: 'https://iclient.tyro.com/iclient-v1.js',
      eftposKey: 'local',
      /** The keys of the shops that pay the lower fee at the platform's terminals. */
      lowerFeeRateShops: [] as string[],
      /** The page on which the EFTPOS vendor pairs a device with its terminal. */
      eftposConfiguration: `${origin}/terminal-configuration.html`,
      /** Its page with the terminal's logs. */
      eftposLogs: `${origin}/logs.html#landing`,
      /** The function that stands before the payment server and holds its key. */
      paymentServer: '/paymentServer',
    },
    /** Where questions are answered, about invoices too. */
    invoice: { contact: 'hello@servora.example' },
    /** The platform's operator, as its invoices to the shops name it. */
    operator: { legalName: 'Servora Pty Ltd', abn: '00 000 000 000', address: '1 Example Street, Brisbane QLD 4000' },
    /** The delivery marketplace's OAuth client. Its own pages have the paths /oauth/v2/authorize and /v2/logout. */
    marketplace: {
      clientId: 'local',
      signInAddress: `${origin}/${projectId}/${region}/marketplaceSignIn`,
      signOutAddress: `${origin}/${projectId}/${region}/marketplaceSignOut`,
    },
    /** The video service, and the ids of the videos on the partner page and the older customer screen. Without an id, `titleCard` shows. */
    video: { host: 'https://www.youtube.com', partnerVideoId: '', customerScreenVideoId: '', titleCard: `${origin}/title-card.html` },
    support: {
      /** The contact page's mail card leads here. */
      email: 'support@servora.example',
      /** Follows an answer of the chat that has been given before. */
      contactNote: {
        eng: 'If this does not help, please write to support@servora.example.',
        kor: '도움이 되지 않았다면 support@servora.example 로 문의해 주세요.',
      },
    },
    /** For maps that a page draws itself. Addresses are looked up by the functions, under a key of their own. */
    googleMapsAPIKey: 'local',
    mapScript: 'https://maps.googleapis.com/maps/api/js',
    /** The page of the maps service that finds an address. */
    mapSearchAddress: 'https://www.google.com/maps/search/',
    /** How the volume is set on older Android versions. */
    androidVolumeHelp: 'https://support.google.com/android/answer/9082609',
    /** The app's own address, as it stands in links and printed codes. */
    appWebOrigin: origin,
    /** The shop under which the paid-order check files a cart order that it copies. */
    copiedOrdersShopkey: 'cafe1',
    /** The shop that `/site` shows. */
    demoShopkey: 'wattle',
    /** The second domain whose links open the app in the shell. */
    shortLinkDomain: 'go.localhost',
  };
}

export type Environment = ReturnType<typeof localSettings>;

/** The operator's public settings for the vendors that take cards, by their names in OPERATING.md. */
interface CardVendors {
  dropin?: Partial<Record<'DROPIN_CLIENT_KEY' | 'PAYMENT_MODE' | 'MERCHANT_ACCOUNT' | 'WALLET_MERCHANT_ID', string>>;
  gateway?: Partial<Record<'GATEWAY_PUBLIC_KEY' | 'APPLE_PAY_MERCHANT', string>>;
}

/** What takes the place of the stand-ins' settings. A vendor without a key refuses by itself. */
export function cardVendorSettings({ dropin, gateway }: CardVendors) {
  return {
    ...(dropin && {
      dropin: 'vendor' as const,
      dropinEnvironment: dropin.PAYMENT_MODE || 'live',
      clientKey: dropin.DROPIN_CLIENT_KEY ?? '',
      merchantAccount: dropin.MERCHANT_ACCOUNT ?? '',
      walletEnvironment: dropin.PAYMENT_MODE === 'test' ? 'TEST' : 'PRODUCTION',
      walletMerchantId: dropin.WALLET_MERCHANT_ID ?? '',
    }),
    ...(gateway && {
      gateway: 'vendor' as const,
      gatewayKey: gateway.GATEWAY_PUBLIC_KEY ?? '',
      applePayMerchant: gateway.APPLE_PAY_MERCHANT ?? '',
    }),
  };
}

/** The local cloud's web server writes the connected vendors into the start page. */
export function servedSettings(origin: string, page?: Document): Environment {
  const settings = localSettings(origin);
  const vendors = page?.querySelector<HTMLMetaElement>('meta[name="card-vendors"]')?.content;
  return vendors ? { ...settings, payments: { ...settings.payments, ...cardVendorSettings(JSON.parse(vendors)) } } : settings;
}

/** Put in by `npm run build:hosted`. */
declare const HOSTED_SETTINGS: Environment | undefined;

/** Every setting that belongs to a deployment. */
export const environment: Environment =
  typeof HOSTED_SETTINGS === 'undefined'
    ? servedSettings(globalThis.location?.origin ?? 'http://localhost', globalThis.document)
    : HOSTED_SETTINGS;
