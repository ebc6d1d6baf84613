// Runs the local cloud. Its settings come from the environment: PORT, HOST, DATA, RULES, ORIGINS, PAPER_PORT, SEED_PASSWORD.
import { resolve } from 'node:path';
import { beginIfNew, markFinished } from './data-folder';
import { seed, signIns } from './seed';
import { type LocalCloud, projectFile, startCloud } from './server';
import { settings } from './settings';

const { PORT, HOST, DATA, ORIGINS, PAPER_PORT } = process.env;

async function start(): Promise<LocalCloud> {
  const dataDir = resolve(DATA || projectFile('data'));
  const isNew = beginIfNew(dataDir);
  const port = Number(PORT || 8100);
  const cloud = await startCloud({
    port,
    // The printers' usual 9100 for the usual cloud, and a port of its own for each cloud beside it.
    paperPort: Number(PAPER_PORT || (port && port + 1000)),
    host: HOST || undefined,
    dataDir,
    webRoot: projectFile('dist/browser'),
    origins: ORIGINS?.split(/\s*,\s*/),
  });
  if (isNew) {
    await seed(cloud, settings.project);
    markFinished(dataDir);
  }
  await cloud.web?.warmUp();
  return cloud;
}

function greeting(address: string) {
  const widest = (key: 'role' | 'email') => Math.max(...signIns.map(signIn => signIn[key].length));
  const people = signIns.map(
    ({ role, email, password, phone }) => `  ${role.padEnd(widest('role'))}  ${email.padEnd(widest('email'))}  ${password}  ${phone}`,
  );
  return [
    address,
    '',
    'Sign in by e-mail and password, or by phone:',
    ...people,
    '',
    `Phone codes, mails, pushes, printed paper and switches: ${address}/control`,
    ...(HOST ? [] : ['Only this computer can connect. With HOST=0.0.0.0, tablets and phones on its network can too.']),
  ].join('\n');
}

function explain(error: NodeJS.ErrnoException) {
  return error.code === 'EADDRINUSE' ? 'Its port is taken; name another with PORT.' : error.message;
}

try {
  const cloud = await start();
  let ending: Promise<void> | undefined;
  for (const signal of ['SIGTERM', 'SIGINT']) process.on(signal, () => (ending ??= cloud.close().then(() => process.exit(0))));
  console.log(greeting(`http://localhost:${cloud.port}`));
} catch (error) {
  console.error(`The cloud could not start. ${explain(error as NodeJS.ErrnoException)}`);
  process.exit(1);
}
