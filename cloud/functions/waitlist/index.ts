import type { Backend } from '../function';
import { joinWaitlist } from './join-waitlist';
import { fillLines, keepLine } from './keep-line';
import { textParty } from './text-party';

export const waitlist: Backend = { functions: { joinWaitlist }, triggers: { keepLine, textParty }, jobs: { fillLines } };
