import type { Backend } from '../function';
import { connectTv } from './connect-tv';
import { speech } from './speech';

export const screens: Backend = { functions: { connectTv, speech } };
