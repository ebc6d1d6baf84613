import type { Accounts } from '../auth/accounts';
import type { Switches } from '../control/switches';
import { CloudError } from '../errors';
import { textAiAt } from '../functions/admin/text-ai';
import type { Documents } from '../functions/documents';
import { marketplaceAccountsAt } from '../functions/home/marketplace-link';
import { mapsServiceAt } from '../functions/maps/remote';
import type { Outside } from '../functions/outside';
import { paymentServerAt } from '../functions/pos/payment-server/remote';
import { speechAt } from '../functions/screens/speech';
import type { Outbox } from '../outbox';
import type { Push } from '../push/push';
import { settings } from '../settings';
import { localBalances } from './balances';
import { testBank } from './bank';
import type { Carrier } from './carrier';
import { testGateway } from './deposit-gateway';
import { gazetteer } from './gazetteer';
import { simulatedAccounts } from './marketplace-accounts';
import { localSignIns } from './sign-ins';
import { chimingSpeech } from './speech';
import type { Terminals } from './terminals';
import { phraseBook } from './text-ai';

/** The stand-ins for the services outside. What they are handed shows on the control page. */
export const localOutside = (
  project: string,
  {
    documents,
    accounts,
    carrier,
    outbox,
    push,
    terminals,
    switches,
  }: {
    documents: () => Documents;
    accounts: Accounts;
    carrier: Carrier;
    outbox: Outbox;
    push: Push;
    terminals: Terminals;
    switches: Switches;
  },
): Outside => ({
  mail: {
    async send(mail) {
      if (await switches.pass(project, 'mail', mail.dest)) throw new CloudError('UNAVAILABLE', 'The mail was not accepted.');
      outbox.mails.add(project, mail);
    },
  },
  maps: settings.maps.address ? mapsServiceAt(settings.maps) : gazetteer,
  sms: carrier.of(project),
  push: {
    send: async (topic, message, options) => push.send(project, topic, message, options),
    topicsOf: async token => push.topics(project, token),
    expel: async (uid, topic) => push.expel(project, uid, topic),
    sendToOwnDevice: async (uid, token, message) => push.sendToOwnDevice(project, uid, token, message),
  },
  accounts: localSignIns(accounts, project),
  textAi: settings.textAi.address ? textAiAt(settings.textAi) : phraseBook,
  marketplace: { tell: async call => outbox.marketplace.add(project, call) },
  marketplaceAccounts: settings.marketplace.tokenAddress ? marketplaceAccountsAt(settings.marketplace) : simulatedAccounts,
  speech: settings.speech.address ? speechAt(settings.speech) : chimingSpeech,
  cards: testBank,
  balanceAccounts: localBalances(documents),
  deposits: testGateway,
  paymentServer: settings.paymentServer.address ? paymentServerAt(settings.paymentServer) : terminals.serverOf(project),
});
