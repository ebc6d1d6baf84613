import type { TcpConnection } from './tcp-port';

/** A network printer, or a pretended one whose paper the local cloud shows under that name. */
export type RelayTarget = { host: string; port: string } | { pretended: string };

/** It is the cloud that does not answer, not the printer. */
export class RelayAway extends Error {}

/**
 * A browser cannot open a socket, so the local cloud does it. The relay answers the opening, each binary message and
 * the word "end" with one message; a failure closes the WebSocket with the reason.
 */
export async function dialByRelay(relay: string, target: RelayTarget): Promise<TcpConnection> {
  const socket = new WebSocket(`${relay}?${new URLSearchParams(target)}`);
  const closed = new Promise<never>((_, reject) =>
    socket.addEventListener('close', ({ reason }) =>
      reject(reason ? new Error(reason) : new RelayAway('The printer relay cannot be reached.')),
    ),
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
