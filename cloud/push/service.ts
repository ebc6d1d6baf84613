import { WebSocketServer } from 'ws';
import type { Identify } from '../caller';
import { denied } from '../errors';
import { checkProjectId } from '../firestore/names';
import { uidOf, workplaceOf } from '../functions/access';
import { deviceToken, mayJoin } from '../functions/app/topics';
import type { PushMessage } from '../functions/outside';
import { callerAddress, readJson, sendJson, type Service, type UpgradeService } from '../http';
import { Input, queryOf } from '../input';
import type { Runner } from '../runner/runner';
import { boundMessages } from '../upgrades';
import type { Push } from './push';

/** Bytes that wait for a device which does not take them. */
const MOST_UNREAD = 2 ** 20;

const projectOf = (url: URL) => checkProjectId(url.pathname.split('/')[2]);

/** Lets a simulated shell join and leave topics. Leaving needs no right: it is what a device does after a sign-out. */
export const topicService = (push: Push, identify: Identify, runner: Runner): Service => ({
  matches: url => /^\/push\/[^/]+\/topics$/.test(url.pathname),
  async serve({ request, response, url }) {
    const project = projectOf(url);
    const input = new Input(await readJson(request, 2 ** 12));
    const [token, topic] = [deviceToken(input), input.id('topic')];
    if (input.flag('subscribed')) {
      const caller = identify(request.headers.authorization, project, request);
      const { documents, limits } = runner.resources(project);
      if (!(await mayJoin({ caller, documents }, topic))) throw denied('This topic is not yours.');
      if (!(await workplaceOf({ caller, documents }))) await limits.spend('writes', undefined, callerAddress(request));
      push.subscribe(project, token, topic, uidOf({ caller }));
    } else {
      push.unsubscribe(project, token, topic);
    }
    sendJson(response, { topics: push.topics(project, token) });
  },
});

/** Delivers pushes to a simulated shell. A WebSocket takes none of the browser's six connections to a host. */
export function pushStream(push: Push): UpgradeService {
  const sockets = new WebSocketServer({ noServer: true, maxPayload: 2 ** 10 });
  return {
    matches: url => /^\/push\/[^/]+\/stream$/.test(url.pathname),
    upgrade({ request, socket, head, url }) {
      const device = { project: projectOf(url), token: deviceToken(queryOf(url)) };
      sockets.handleUpgrade(request, socket, head, stream => {
        boundMessages(stream);
        const deliver = (message: PushMessage) =>
          stream.bufferedAmount > MOST_UNREAD ? stream.terminate() : stream.send(JSON.stringify(message));
        stream.on('close', push.listen({ ...device, deliver }));
        stream.on('error', () => stream.terminate());
      });
    },
  };
}
