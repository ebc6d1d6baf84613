/*
 * Gathers the balance function and the two recount triggers into one backend.
 */
import type { Backend } from '../function';
import { getBalanceAmount } from './get-balance-amount';
import { recountBills, recountOrders } from './recount-days';

export const reports: Backend = { functions: { getBalanceAmount }, triggers: { recountOrders, recountBills } };
