import { existsSync, mkdirSync, readdirSync, rmSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';

/** Lies in the folder from before its first start until the example data are complete. */
const UNFINISHED = 'unfinished';
const OWN_FILES = /^((documents|services|limits)\.sqlite(-wal|-shm)?|files)$/;

/** Tells whether the folder still needs its example data. What an interrupted first start left there is cleared away. */
export function beginIfNew(dataDir: string): boolean {
  mkdirSync(dataDir, { recursive: true });
  const own = readdirSync(dataDir).filter(name => OWN_FILES.test(name));
  if (own.length && !existsSync(join(dataDir, UNFINISHED))) return false;
  writeFileSync(join(dataDir, UNFINISHED), '', { flush: true });
  for (const name of own) rmSync(join(dataDir, name), { recursive: true });
  return true;
}

export const markFinished = (dataDir: string) => rmSync(join(dataDir, UNFINISHED));
