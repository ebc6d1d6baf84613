// The entry of the functions in a hosted project. `npm run build:hosted` bundles it, and exports each endpoint by its name.
import { applicationDefault, initializeApp } from 'firebase-admin/app';
import { getAuth } from 'firebase-admin/auth';
import { getFirestore } from 'firebase-admin/firestore';
import { getMessaging } from 'firebase-admin/messaging';
import { setGlobalOptions } from 'firebase-functions/options';
import { realPaymentServer, realServices } from '../real-services';
import { settings } from '../settings';
import { secretsInUse } from '../vendor-settings';
import { hostedSignIns, identify } from './accounts';
import { hostedBackend } from './backend';
import { hostedDocuments } from './documents';
import { type Host, hostFunction, hostJob, hostTrigger } from './endpoints';
import { storedLimits } from './limits';
import { absentServices } from './not-connected';
import { hostedPush } from './push';

// A card terminal answers only when the customer has done their part, and a campaign is queued in one run. A new project's quota has no room for
// all functions with more instances.
setGlobalOptions({ region: settings.region, secrets: secretsInUse(), timeoutSeconds: 300, memory: '512MiB', maxInstances: 10 });

initializeApp();
const documents = hostedDocuments(getFirestore());
const support = hostedDocuments(getFirestore(initializeApp({ projectId: process.env['SUPPORT_PROJECT_ID'] }, 'support')));
const lasting = {
  ...absentServices,
  ...realServices(),
  paymentServer: realPaymentServer(absentServices.paymentServer),
  accounts: hostedSignIns(getAuth()),
  documents,
  supportDocuments: () => support,
  limits: storedLimits(documents),
  hasRoom: () => true,
};
const accessToken = async () => (await applicationDefault().getAccessToken()).access_token;

const project = process.env['GCLOUD_PROJECT'];
// A printed short link may open the app in a browser, and the vendor serves it under two names of its own.
const domains = [process.env['SHORT_LINK_DOMAIN'], `${project}.web.app`, `${project}.firebaseapp.com`];

const host: Host = {
  origins: [settings.webOrigin, ...domains.map(domain => `https://${domain}`), 'capacitor://localhost', 'https://localhost'],
  functionsBase: `https://${settings.region}-${project}.cloudfunctions.net`,
  identify: authorization => identify(getAuth(), authorization),
  resources: uid => ({ ...lasting, push: hostedPush({ messaging: getMessaging(), accessToken, documents, uid }), now: new Date() }),
};

const { functions, triggers, jobs } = hostedBackend;

export const endpoints = Object.fromEntries([
  ...Object.entries(functions).map(([name, found]) => [name, hostFunction(name, found, host)]),
  ...Object.entries(triggers).map(([name, trigger]) => [name, hostTrigger(trigger, host)]),
  ...Object.entries(jobs).map(([name, job]) => [name, hostJob(job, host)]),
]);
