import { app } from './app';
import type { Backend } from './function';
import { ordering } from './ordering';
import { pos } from './pos';

const backends: Backend[] = [app, ordering, pos];

export const functions = new Map(backends.flatMap(backend => Object.entries(backend.functions)));
export const triggers = backends.flatMap(backend => backend.triggers ?? []);
