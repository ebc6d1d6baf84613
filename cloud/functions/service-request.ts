import { CloudError } from '../errors';

const PATIENCE_MS = 60_000;

/** The JSON that a web service answers. `name` begins the sentence in which its failure is told. */
export async function askService(name: string, address: string, request: RequestInit): Promise<unknown> {
  const response = await fetch(address, { ...request, signal: AbortSignal.timeout(PATIENCE_MS) });
  if (!response.ok) throw new CloudError('UNAVAILABLE', `${name} answered with status ${response.status}.`);
  return response.json();
}
