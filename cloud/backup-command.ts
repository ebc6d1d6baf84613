// npm run backup -- FOLDER
import { join, resolve } from 'node:path';
import { backUp } from './backup';

const [, , target] = process.argv;

try {
  if (!target) throw new Error('Name a new folder: npm run backup -- FOLDER');
  backUp(resolve(process.env['DATA'] || join(import.meta.dirname, '../data')), resolve(target));
  console.log(`Backed up to ${resolve(target)}`);
} catch (error) {
  console.error(`No backup was made. ${(error as Error).message}`);
  process.exitCode = 1;
}
