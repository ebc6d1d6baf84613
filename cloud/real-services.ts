import { textAiAt } from './functions/admin/text-ai';
import { marketplaceAccountsAt } from './functions/home/marketplace-link';
import { mapsServiceAt } from './functions/maps/remote';
import type { Outside } from './functions/outside';
import { paymentServerAt } from './functions/pos/payment-server/remote';
import { speechAt } from './functions/screens/speech';
import { settings } from './settings';
import { mailerAt } from './smtp';

/** The services outside whose addresses are set. For the others the local cloud has stand-ins, and a hosted project errors. */
export function realServices(): Partial<Outside> {
  const { smtp, maps, textAi, speech, marketplace, paymentServer } = settings;
  return {
    ...(smtp.address && { mail: mailerAt(smtp) }),
    ...(maps.address && { maps: mapsServiceAt(maps) }),
    ...(textAi.address && { textAi: textAiAt(textAi) }),
    ...(speech.address && { speech: speechAt(speech) }),
    ...(marketplace.tokenAddress && { marketplaceAccounts: marketplaceAccountsAt(marketplace) }),
    ...(paymentServer.address && { paymentServer: paymentServerAt(paymentServer) }),
  };
}
