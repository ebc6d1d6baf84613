// Runs the local cloud. Its settings come from the environment: PORT, HOST, DATA, RULES, ORIGINS, PAPER_PORT, CONTROL_PORT, SEED_PASSWORD;
// and from `npm run dev`: APP, the folder of the built app.
import { resolve } from 'node:path';
import { passwordMatches } from './auth/passwords';
import { beginIfNew, markFinished } from './data-folder';
import { realServices } from './real-services';
import { seed, signIns } from './seed';
import { seedCampaigns } from './seed/campaigns';
import { seedPastPayouts } from './seed/past-payouts';
import { seedPastTrade } from './seed/past-trade';
import { seedPlaces } from './seed/places';
import { type LocalCloud, projectFile, startCloud } from './server';
import { EXAMPLE_PASSWORD, projects, settings } from './settings';

const { PORT, HOST, DATA, RULES, ORIGINS, PAPER_PORT, CONTROL_PORT, APP } = process.env;

async function start(): Promise<LocalCloud> {
  // A malformed address stops the start, and not the first order.
  realServices();
  const { webOrigin } = settings;
  if (webOrigin && !/^https?:\/\/[^/\s]+$/.test(webOrigin))
    throw new Error('WEB_ORIGIN must be http:// or https:// and a host, without a path.');
  const dataDir = resolve(DATA || projectFile('data'));
  const isNew = beginIfNew(dataDir);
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
    // Whoever opens a printed code asks for the app by that name.
    origins: [webOrigin, ...(ORIGINS?.split(/\s*,\s*/) ?? [])].filter(Boolean),
  });
  if (isNew) {
    await seed(cloud, settings.project);
    seedPastTrade(cloud.firestore.project(settings.project));
    await seedPastPayouts(cloud.firestore.project(settings.project));
    seedCampaigns(cloud.firestore.project(settings.project), webOrigin || `http://localhost:${cloud.port}`);
    seedPlaces(cloud.firestore.project(settings.project));
    markFinished(dataDir);
  }
  await cloud.web?.warmUp();
  return cloud;
}

const OPEN_TO_ALL =
  'WARNING: Others can connect, and whoever has read the README can sign in as the administrator. ' +
  'Before guests come, start with SEED_PASSWORD and a new DATA folder.';

/** It was fixed when the data were new, whatever SEED_PASSWORD says by now. */
const knowsExamplePassword = ({ accounts }: LocalCloud) =>
  passwordMatches(EXAMPLE_PASSWORD, accounts.find(settings.project, 'email', 'admin@example.com')?.passwordHash);

async function greeting(cloud: LocalCloud) {
  const { port, controlAddress } = cloud;
  const network = await cloud.networkOrigin();
  const widest = (key: 'role' | 'email') => Math.max(...signIns.map(signIn => signIn[key].length));
  const people = signIns.map(
    ({ role, email, password, phone }) => `  ${role.padEnd(widest('role'))}  ${email.padEnd(widest('email'))}  ${password}  ${phone}`,
  );
  return [
    `http://localhost:${port}`,
    ...(network ? [`${network} on this computer's network`] : []),
    '',
    'Sign in by e-mail and password, or by phone:',
    ...people,
    '',
    `Phone codes, mails, pushes, printed paper and switches: ${controlAddress}`,
    ...(HOST ? [] : ['Only this computer can connect. With HOST=0.0.0.0, tablets and phones on its network can too.']),
    ...((HOST || ORIGINS) && (await knowsExamplePassword(cloud)) ? ['', OPEN_TO_ALL] : []),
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
