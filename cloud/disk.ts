import { mkdirSync, statfsSync } from 'node:fs';
import { join } from 'node:path';
import Sqlite from 'libsql';

export type Disk = Sqlite.Database;

/**
 * A SQLite file in the data folder; without a folder, one that lives in memory.
 * Bind only texts, numbers and null: a buffer or a boolean aborts the whole process.
 */
export function openDisk(dataDir: string | undefined, name: string): Disk {
  if (!dataDir) return new Sqlite(':memory:');
  mkdirSync(dataDir, { recursive: true });
  const disk = new Sqlite(join(dataDir, `${name}.sqlite`));
  // A till may lose power at any moment, so every commit waits for the disk.
  // With SQLite's usual two megabytes of memory, commits of large documents take twice as long.
  disk.exec('PRAGMA journal_mode = WAL; PRAGMA synchronous = FULL; PRAGMA cache_size = -16000');
  return disk;
}

const GIGABYTE = 2 ** 30;
/** What strangers must leave for tills, and for people to sign in. */
const RESERVE = GIGABYTE;
const LOOK_AGAIN_MS = 2000;

/** Tells whether strangers may go on storing. Data in memory have no disk that could be full. */
export function watchRoom(dataDir: string | undefined): () => boolean {
  let hasRoom = true;
  let lookedAt = -Infinity;
  return () => {
    if (!dataDir || performance.now() - lookedAt < LOOK_AGAIN_MS) return hasRoom;
    lookedAt = performance.now();
    const { bavail, bsize } = statfsSync(dataDir);
    const free = bavail * bsize;
    if (hasRoom && free < RESERVE)
      console.error(
        `The disk is nearly full: ${(free / GIGABYTE).toFixed(1)} GB are left in ${dataDir}. Guests cannot order until there is 1.`,
      );
    return (hasRoom = free >= RESERVE);
  };
}

/** For what may be lost if the power fails: it is safe only with the next commit. */
export function withoutWaiting(disk: Disk, write: () => void) {
  disk.exec('PRAGMA synchronous = NORMAL');
  try {
    write();
  } finally {
    disk.exec('PRAGMA synchronous = FULL');
  }
}
