import type { Environment } from '../../environment';
import { loadScript } from '../load-script';
import type { CardEntry } from './card-gateway';

interface Field {
  mount(selector: string): void;
  on(event: 'change', listener: (change: { error?: { message: string } }) => void): void;
  destroy(): void;
}

/** What the gateway's script defines. */
declare const Stripe: (publishableKey: string) => {
  elements(): { create(kind: 'card', options: { style: object }): Field };
  createSource(field: Field): ReturnType<CardEntry['createSource']>;
};

/** The field is a frame of the gateway's, which the theme does not reach. */
const style = { base: { fontSize: '16px' }, invalid: { color: '#cf2a1a' } };

export async function vendorCardField(
  { gatewayScript, gatewayKey }: Environment['payments'],
  selector: string,
  complain: (message?: string) => void,
): Promise<CardEntry> {
  await loadScript(gatewayScript);
  const gateway = Stripe(gatewayKey);
  const field = gateway.elements().create('card', { style });
  field.mount(selector);
  field.on('change', ({ error }) => complain(error?.message));
  return { createSource: () => gateway.createSource(field), destroy: () => field.destroy() };
}
