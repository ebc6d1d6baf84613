import { readFile } from 'node:fs/promises';
import type { Speech } from '../functions/outside';

const CHIME = new URL('../../src/assets/client_call.mp3', import.meta.url);

/** Stands in for the speech service. It has no voice: whatever it is to say, it chimes. */
export const chimingSpeech: Speech = { synthesize: async () => ({ audioContent: await readFile(CHIME, 'base64') }) };
