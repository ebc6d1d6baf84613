import type { IncomingMessage, ServerResponse } from 'node:http';
import type { Identify } from '../caller';
import type { Switches } from '../control/switches';
import { ownOrigin } from '../cors';
import { CloudError, denied, notFound } from '../errors';
import { checkProjectId } from '../firestore/names';
import { type Context, LOST_ANSWER, type Resources } from '../functions/function';
import { withCountedServices } from '../functions/paid-services';
import { callerAddress, type Exchange, MOST_BYTES_OF_STRANGERS, readJson, sendJson, type Service } from '../http';
import { prepare, sendAnswer } from '../invocation';
import { isStranger, type Sender } from '../sender';
import { settings } from '../settings';
import { workFor } from '../turns';
import type { Runner } from './runner';

const ADDRESS = new RegExp(`^/([^/]+)/${settings.region}/([^/]+)(/.*)?$`);
const RELAY = '/relay/';

interface Parts {
  identify: Identify;
  senderOf: (request: IncomingMessage, project: string) => Sender;
  switches: Switches;
  origins: readonly string[];
  /** How other devices on the network reach the cloud, if they can. */
  networkOrigin: () => Promise<string | undefined>;
}

/** Runs the functions at `/PROJECT/REGION/NAME`, called directly or through the relay. */
export class FunctionService implements Service {
  constructor(
    private readonly runner: Runner,
    private readonly parts: Parts,
  ) {}

  matches({ pathname }: URL) {
    return ADDRESS.test(pathname) || pathname.startsWith(RELAY);
  }

  async serve({ request, response, url }: Exchange) {
    const [, project, name, path] = ADDRESS.exec(url.pathname.startsWith(RELAY) ? relayedPath(request, url) : url.pathname) ?? [];
    const { functions } = this.runner.backend;
    const found = Object.hasOwn(functions, name) && functions[name];
    if (!found) throw notFound('There is no such function.');
    // Before the body is read, or a switch delays it: the addresses are gone once the browser is.
    const sender = this.parts.senderOf(request, checkProjectId(project));
    const asking = await this.asking(project, request);
    const run = await workFor(sender, () =>
      prepare(found, { request, url }, () => readJson(request, isStranger(sender) ? MOST_BYTES_OF_STRANGERS : undefined)),
    );

    const outcome = await this.parts.switches.pass(project, 'function', name + (path ?? ''));
    if (outcome === 'refuse') throw new CloudError('UNAVAILABLE', 'A switch on the control page refuses this function.');
    if (outcome === 'empty') return request.method === 'POST' && found.call ? sendJson(response, { result: null }) : void response.end();
    const context = withCountedServices({ ...this.runner.resources(project), ...asking });
    const cards = outcome === 'decline' ? { ...context.cards, refund: async () => undefined } : context.cards;
    const answer = await workFor(sender, () => run({ ...context, cards, path }));
    if (outcome === 'cut' || answer === LOST_ANSWER) cut(response);
    else sendAnswer(response, answer);
  }

  private async asking(project: string, request: IncomingMessage): Promise<Omit<Context, keyof Resources>> {
    const caller = this.parts.identify(request.headers.authorization, project, request);
    const address = callerAddress(request);
    const origin = await ownOrigin(request, this.parts.origins, this.parts.networkOrigin);
    return { caller, address, functionsBase: `${origin}/${project}/${settings.region}` };
  }
}

/** The answer begins before it breaks off: a browser that had got nothing at all would quietly send the request again. */
function cut(response: ServerResponse) {
  response.writeHead(200, { 'Content-Type': 'application/json', 'Content-Length': 2 }).write('{', () => response.destroy());
}

/** The relay makes no request of its own, so it cannot be turned on other hosts. */
function relayedPath(request: IncomingMessage, url: URL) {
  const target = URL.parse(url.pathname.slice(RELAY.length));
  if (!target || target.host !== request.headers.host) throw denied("The relay reaches only this cloud's own functions.");
  return target.pathname;
}
