import type { Backend } from '../function';
import { getBalanceAmount } from './get-balance-amount';

export const reports: Backend = { functions: { getBalanceAmount } };
