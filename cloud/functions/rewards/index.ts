import type { Backend } from '../function';
import { cancelPoints } from './cancel-points';

export const rewards: Backend = {
  functions: { cancelPoints },
};
