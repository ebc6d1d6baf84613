import type { Backend } from '../function';
import { connectTv, dropCopiedTv } from './connect-tv';
import { speech } from './speech';

export const screens: Backend = { functions: { connectTv, speech }, triggers: { dropCopiedTv } };
