import type { Backend } from '../function';
import { joinWaitlist } from './join-waitlist';
import { fillLines, keepLine } from './keep-line';

export const waitlist: Backend = { functions: { joinWaitlist }, triggers: { keepLine }, jobs: { fillLines } };
