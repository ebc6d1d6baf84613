import type { Cloud } from '../cloud';
import { answers, within } from '../patience';
import type { TcpConnection } from './tcp-port';

/** A network printer, or a pretended one whose paper the local cloud shows under that name. */
type RelayTarget = { host: string; port: string } | { pretended: string };

/** It is the cloud that does not answer, not the printer. */
export class RelayAway extends Error {}

/** A line that has died says nothing. Whoever waits for a printer gives up soon after this, and would blame the printer. */
const OPENING_MS = 3000;
const AWAY = 'The printer relay cannot be reached.';
/** The code of a WebSocket that was not closed by either side, or never opened. */
const BROKEN = 1006;
/** With the opening, it must take less than the printer is given to answer. */
const LOOK_MS = 700;

/**
 * Once some WebSockets have failed, browsers keep each further one waiting for seconds, long after the line is back. So a relay that was away
 * gets none while an ordinary request fails at once.
 */
let wasAway = false;

const isStillAway = async (origin: string) => wasAway && !(await within(LOOK_MS, answers(origin)).catch(() => true));

/**
 * A browser cannot open a socket, so the local cloud does it. The relay answers the sign-in token, each binary message and
 * the word "end" with one message; a failure closes the WebSocket with the reason.
 */
export async function dialByRelay({ settings, auth }: Cloud, target: RelayTarget): Promise<TcpConnection> {
  if (!settings.printerRelay) throw new Error('Here only the phone or tablet app can reach a network printer.');
  if (settings.cloudOrigin && (await isStillAway(settings.cloudOrigin))) throw new RelayAway(AWAY);
  await auth.authStateReady();
  // The same cloud renews the token.
  const token = await auth.currentUser?.getIdToken().catch(cause => Promise.reject(new RelayAway(AWAY, { cause })));
  const socket = new WebSocket(`${settings.printerRelay}?${new URLSearchParams({ project: settings.servora.projectId, ...target })}`);
  const impatience = setTimeout(() => socket.close(), OPENING_MS);
  socket.addEventListener('open', () => {
    clearTimeout(impatience);
    wasAway = false;
    socket.send(token ?? '');
  });
  const closed = new Promise<never>((_, reject) =>
    socket.addEventListener('close', ({ code, reason }) => {
      wasAway ||= code === BROKEN;
      reject(reason ? new Error(reason) : new RelayAway(AWAY));
    }),
  );
  const answer = () =>
    Promise.race([new Promise<void>(resolve => socket.addEventListener('message', () => resolve(), { once: true })), closed]);
  const ask = (message: Uint8Array | 'end') => {
    if (socket.readyState === WebSocket.OPEN) socket.send(typeof message === 'string' ? message : message.slice());
    return answer();
  };
  await answer();
  return { write: ask, end: () => ask('end'), drop: () => socket.close() };
}
