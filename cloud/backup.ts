import { copyFileSync, existsSync, mkdirSync, readdirSync, renameSync, rmSync, statSync } from 'node:fs';
import { join } from 'node:path';
import { openDisk } from './disk';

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
