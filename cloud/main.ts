// Runs the local cloud. Its settings come from the environment: PORT, HOST, DATA, RULES, ORIGINS, PAPER_PORT, CONTROL_PORT, EXAMPLES, SEED_PASSWORD;
// and from `npm run dev`: APP, the folder of the built app.
import { resolve } from 'node:path';
import { passwordMatches } from './auth/passwords';
import { beginIfNew, markFinished } from './data-folder';
import { seed, seedWithoutExamples, signIns } from './seed';
import { seedCampaigns } from './seed/campaigns';
import { seedPastPayouts } from './seed/past-payouts';
import { seedPastTrade } from './seed/past-trade';
import { seedPlaces } from './seed/places';
import { type LocalCloud, projectFile, startCloud } from './server';
import { cardVendors, EXAMPLE_PASSWORD, projects, settings } from './settings';
import { localFaults } from './vendor-settings';

const { PORT, HOST, DATA, RULES, ORIGINS, PAPER_PORT, CONTROL_PORT, APP } = process.env;

async function start(): Promise<LocalCloud> {
  const faults = localFaults(process.env);
  if (faults.length) throw new Error(faults.join('\n'));
  const { webOrigin } = settings;
  if (webOrigin && !/^https?:\/\/[^/\s]+$/.test(webOrigin))
    throw new Error('WEB_ORIGIN must be http:// or https:// and a host, without a path.');
  const dataDir = resolve(DATA || projectFile('data'));
  const isNew = beginIfNew(dataDir);
  if (isNew && !settings.hasExamples && settings.seedPassword === EXAMPLE_PASSWORD)
    throw new Error('With EXAMPLES=off, set SEED_PASSWORD too: the password of admin@example.com and developer@example.com.');
  const port = Number(PORT || 8100);
  const cloud = await startCloud({
    port,
    // The printers' usual 9100 for the usual cloud, and a port of its own for each cloud beside it.
    paperPort: Number(PAPER_PORT || (port && port + 1000)),
    controlPort: Number(CONTROL_PORT || (port && port + 1001)),
    // Other rules are for another app, whose projects have other names.
    projects: RULES ? undefined : projects,
    host: HOST || undefined,
    dataDir,
    webRoot: projectFile(APP || 'dist/browser'),
    cardVendors: cardVendors(),
    // Whoever opens a printed code asks for the app by that name.
    origins: [webOrigin, ...(ORIGINS?.split(/\s*,\s*/) ?? [])].filter(Boolean),
  });
  if (isNew) {
    if (settings.hasExamples) await seedExamples(cloud);
    else await seedWithoutExamples(cloud, settings.project);
    markFinished(dataDir);
  }
  await cloud.web?.warmUp();
  return cloud;
}

async function seedExamples(cloud: LocalCloud) {
  await seed(cloud, settings.project);
  const documents = cloud.firestore.project(settings.project);
  seedPastTrade(documents);
  await seedPastPayouts(documents);
  seedCampaigns(documents, settings.webOrigin || `http://localhost:${cloud.port}`);
  seedPlaces(documents);
}

const OPEN_TO_ALL =
  'WARNING: Others can connect, and whoever has read the README can sign in as the administrator. ' +
  'Before guests come, give admin@example.com and developer@example.com new passwords: control page, "Sign-in codes".';

/** Tells it of the platform's two accounts, which can do everything. It may have been changed since the data were new. */
async function haveExamplePassword({ accounts }: LocalCloud) {
  const hashes = ['admin', 'developer'].map(role => accounts.find(settings.project, 'email', `${role}@example.com`)?.passwordHash);
  const matches = await Promise.all(hashes.map(hash => passwordMatches(EXAMPLE_PASSWORD, hash)));
  return matches.includes(true);
}

async function greeting(cloud: LocalCloud) {
  const { port, controlAddress, accounts } = cloud;
  const network = await cloud.networkOrigin();
  const isPublicPassword = await haveExamplePassword(cloud);
  // Real text messages would bring strangers the examples' codes.
  const byPhone = !settings.sms.address;
  const widest = (key: 'role' | 'email') => Math.max(...signIns.map(signIn => signIn[key].length));
  const people = signIns.flatMap(({ role, email }) => {
    const account = accounts.find(settings.project, 'email', email);
    return account
      ? [`  ${role.padEnd(widest('role'))}  ${email.padEnd(widest('email'))}  ${(byPhone && account.phone) || ''}`.trimEnd()]
      : [];
  });
  return [
    `http://localhost:${port}`,
    ...(network ? [`${network} on this computer's network`] : []),
    '',
    `Sign in by e-mail${isPublicPassword ? ` and the password "${EXAMPLE_PASSWORD}"` : ''}${byPhone ? ', or by phone' : ''}:`,
    ...people,
    '',
    `Phone codes, mails, pushes, printed paper and switches: ${controlAddress}`,
    ...(HOST ? [] : ['Only this computer can connect. With HOST=0.0.0.0, tablets and phones on its network can too.']),
    ...((HOST || ORIGINS) && isPublicPassword ? ['', OPEN_TO_ALL] : []),
  ].join('\n');
}

function explain(error: NodeJS.ErrnoException) {
  return error.code === 'EADDRINUSE' ? 'Its port is taken; name another with PORT.' : error.message;
}

try {
  const cloud = await start();
  let ending: Promise<void> | undefined;
  for (const signal of ['SIGTERM', 'SIGINT']) process.on(signal, () => (ending ??= cloud.close().then(() => process.exit(0))));
  console.log(await greeting(cloud));
} catch (error) {
  console.error(`The cloud could not start. ${explain(error as NodeJS.ErrnoException)}`);
  process.exit(1);
}
