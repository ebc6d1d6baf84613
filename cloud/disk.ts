import { mkdirSync } from 'node:fs';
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
  disk.exec('PRAGMA journal_mode = WAL; PRAGMA synchronous = FULL');
  return disk;
}
