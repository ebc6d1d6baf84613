/*
 * Puts a time limit on printer work, with one shared message.
 */
import { within } from '../patience';

export const withinTime = <T>(ms: number, work: Promise<T>) => within(ms, work, 'The printer does not answer.');
