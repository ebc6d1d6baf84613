// npm run restore -- FOLDER SHOP COLLECTION…
import { resolve } from 'node:path';
import { restore } from './backup';
import { projectFile } from './server';

const [, , backup, shop, ...collections] = process.argv;

try {
  if (!collections.length) throw new Error('Name a backup, a shop and its collections: npm run restore -- FOLDER SHOP menu qrlink');
  const dataDir = resolve(process.env['DATA'] || projectFile('data'));
  const count = restore(dataDir, resolve(backup), shop, collections, projectFile('firestore.indexes.json'));
  if (!count) throw new Error(`The backup has none of these documents for a shop "${shop}".`);
  console.log(`Restored ${count} documents.`);
} catch (error) {
  console.error(`Not everything was restored. ${(error as Error).message}`);
  process.exitCode = 1;
}
