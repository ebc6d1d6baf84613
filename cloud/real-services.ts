import { textAiAt } from './functions/admin/text-ai';
import { marketplaceAccountsAt } from './functions/home/marketplace-link';
import { mapsServiceAt } from './functions/maps/remote';
import type { Outside } from './functions/outside';
import { paymentServerAt } from './functions/pos/payment-server/remote';
import { speechAt } from './functions/screens/speech';
import { smsCarrierAt } from './functions/sms/remote';
import { settings } from './settings';
import { mailerAt } from './smtp';

/** The services outside whose addresses are set. For the others the local cloud has stand-ins, and a hosted project errors. */
export function realServices(): Partial<Outside> {
  return {
    ...(settings.smtp.address && { mail: mailerAt(settings.smtp) }),
    ...(settings.sms.address && { sms: smsCarrierAt(settings.sms) }),
    ...(settings.maps.address && { maps: mapsServiceAt(settings.maps) }),
    ...(settings.textAi.address && { textAi: textAiAt(settings.textAi) }),
    ...(settings.speech.address && { speech: speechAt(settings.speech) }),
    ...(settings.marketplace.tokenAddress && { marketplaceAccounts: marketplaceAccountsAt(settings.marketplace) }),
    ...(settings.paymentServer.address && { paymentServer: paymentServerAt(settings.paymentServer) }),
  };
}
