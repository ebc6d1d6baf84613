import type { Backend } from '../function';
import { uberAcceptOrder } from './marketplace';

export const pos: Backend = {
  functions: { uberAcceptOrder },
};
