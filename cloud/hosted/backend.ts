import { backend } from '../functions';
import { simulatedPages } from './not-connected';

const real = Object.entries(backend.functions).filter(([name]) => !simulatedPages.includes(name));

/** All that runs in a hosted project. */
export const hostedBackend: typeof backend = { ...backend, functions: Object.fromEntries(real) };
