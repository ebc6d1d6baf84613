// Evaluates the rules files that the hosted projects get: parse.ts reads one, ruleset.ts checks and compiles it, the guards ask it.

import { readFileSync } from 'node:fs';
import type { Guard } from '../firestore/guard';
import { DocumentGuard } from './document-guard';
import { FileGuard } from './file-guard';
import { RulesError } from './syntax';

export type { FileFacts, FileGuard, FileRequest } from './file-guard';

export const loadGuard = (path: string): Guard => load(path, source => new DocumentGuard(source));

export const loadFileGuard = (path: string) => load(path, source => new FileGuard(source));

function load<T>(path: string, compile: (source: string) => T) {
  try {
    return compile(readFileSync(path, 'utf8'));
  } catch (error) {
    throw error instanceof RulesError ? new Error(`${path}, ${error.message}`) : error;
  }
}
