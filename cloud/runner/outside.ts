/*
 * Builds for one project the object through which its functions reach services beyond the cloud.
 * Mail and marketplace calls end in the outbox, while push messages and sign-ins go to the cloud's
 * own services with the project filled in. Payments at a terminal wait in the terminals given
 * here. The entries of realServices are spread in last, so they replace any of the same name above
 * them.
 */
import type { Accounts } from '../auth/accounts';
import type { Switches } from '../control/switches';
import { CloudError } from '../errors';
import type { Documents } from '../functions/documents';
import type { Outside } from '../functions/outside';
import type { Outbox } from '../outbox';
import type { Push } from '../push/push';
import { realPaymentServer, realServices } from '../real-services';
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

/** The stand-ins for the services outside that have no address. What they are handed shows on the control page. */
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
    /**
     * A function, since Runner.makeResources asks for the outside before it has made the project's
     * documents. It is handed on without being called here.
     */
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
      // Asked before the mail is stored, so a refused mail does not show in the outbox. Any
      // outcome but an empty one refuses it.
      if (await switches.pass(project, 'mail', mail.dest)) throw new CloudError('UNAVAILABLE', 'The mail was not accepted.');
      outbox.mails.add(project, mail);
    },
  },
  maps: gazetteer,
  sms: carrier.of(project),
  push: {
    // Being async, these wrappers turn an error thrown at once into a rejected promise.
    send: async (topic, message, options) => push.send(project, topic, message, options),
    topicsOf: async token => push.topics(project, token),
    expel: async (uid, topic) => push.expel(project, uid, topic),
    sendToOwnDevice: async (uid, token, message) => push.sendToOwnDevice(project, uid, token, message),
  },
  accounts: localSignIns(accounts, project),
  textAi: phraseBook,
  marketplace: { tell: async call => outbox.marketplace.add(project, call) },
  marketplaceAccounts: simulatedAccounts,
  speech: chimingSpeech,
  cards: testBank,
  balanceAccounts: localBalances(documents),
  onboarding: { linkFor: async legalEntityId => `onboarding?${new URLSearchParams({ legalEntityId })}` },
  deposits: testGateway,
  paymentServer: realPaymentServer(terminals.serverOf(project)),
  ...realServices(),
});
