import type { Backend } from '../function';
import { joinWaitlist } from './join-waitlist';
import { fillLines, keepLine, writeDueLines } from './keep-line';
import { textParty } from './text-party';

export const waitlist: Backend = { functions: { joinWaitlist }, triggers: { keepLine, writeDueLines, textParty }, jobs: { fillLines } };
