import { copyFileSync, existsSync, mkdirSync, readdirSync, readFileSync, renameSync, rmSync, statSync } from 'node:fs';
import { join } from 'node:path';
import { openDisk } from './disk';
import { Archive, StoredDocument } from './firestore/archive';
import type { IndexFile } from './firestore/indexes';
import { localIndexes } from './firestore/local-index';
import type { Fields } from './firestore/wire';

/** A file's bytes never change under their name, so a copy of the same size is done. */
function copyNewFiles(from: string, to: string) {
  if (!existsSync(from)) return;
  mkdirSync(to, { recursive: true });
  for (const name of readdirSync(from)) {
    try {
      const [file, copy] = [join(from, name), join(to, name)];
      if (statSync(file).size !== statSync(copy, { throwIfNoEntry: false })?.size) copyFileSync(file, copy);
    } catch (error) {
      if ((error as NodeJS.ErrnoException).code !== 'ENOENT') throw error;
    }
  }
}

/** Makes `target` a data folder of its own, while the cloud goes on working. It gets its name only when it is complete. */
export function backUp(dataDir: string, target: string) {
  if (!existsSync(join(dataDir, 'documents.sqlite'))) throw new Error(`There are no data in ${dataDir}.`);
  if (existsSync(target)) throw new Error(`${target} exists already.`);
  const partial = `${target}.partial`;
  rmSync(partial, { recursive: true, force: true });
  mkdirSync(partial, { recursive: true, mode: 0o700 });

  // Files before and after, for those that are replaced meanwhile; documents first, so that the accounts and files they name are there.
  copyNewFiles(join(dataDir, 'files'), join(partial, 'files'));
  for (const name of ['documents', 'services']) {
    const disk = openDisk(dataDir, name);
    disk.prepare('VACUUM INTO ?').run([join(partial, `${name}.sqlite`)]);
    disk.close();
  }
  copyNewFiles(join(dataDir, 'files'), join(partial, 'files'));
  renameSync(partial, target);
}

/**
 * Puts the documents of one shop's collections back as a backup has them; what is newer than the backup stays. Staff may change most of
 * a shop's set-up, so one of them can wipe it, and the other shops' day must not go for that. No cloud may run with these data.
 */
export function restore(dataDir: string, backup: string, shopkey: string, collectionIds: string[], indexFile: string): number {
  for (const folder of [dataDir, backup])
    if (!existsSync(join(folder, 'documents.sqlite'))) throw new Error(`There are no data in ${folder}.`);
  const [from, to] = [backup, dataDir].map(folder => openDisk(folder, 'documents'));
  try {
    const archive = new Archive(to, localIndexes(JSON.parse(readFileSync(indexFile, 'utf8')) as IndexFile));
    const time = archive.clock.next();
    const rows = from.prepare(`
      SELECT root, path, fields, created FROM documents WHERE collectionId IN (SELECT value FROM json_each(?))
      AND (instr(path || '/', '/' || ? || '/') OR fields -> '$.shopkey' ->> 'stringValue' = ?)`);
    const stored = rows.all([JSON.stringify(collectionIds), shopkey, shopkey]) as {
      root: string;
      path: string;
      fields: string;
      created: number;
    }[];
    for (const { root, path, fields, created } of stored) {
      const after = new StoredDocument(path, JSON.parse(fields) as Fields, created, time);
      archive.save(root, [{ path, before: archive.get(root, path), after }], time);
    }
    return stored.length;
  } finally {
    from.close();
    to.close();
  }
}
