import type { Server } from 'node:http';
import type { Socket } from 'node:net';

/** Of one address. A browser keeps six, so these are a hundred and sixty phones. */
const MOST_IDLE = 1000;

/** Ends the connections that have been idle for longest when an address has too many: a browser opens another when it needs one. */
export function boundIdleConnections(server: Server) {
  const idle = new Map<string, Set<Socket>>();
  const rest = (socket: Socket) => {
    const address = socket.remoteAddress;
    if (!address || socket.destroyed) return;
    const own = idle.get(address) ?? new Set();
    idle.set(address, own.add(socket));
    if (own.size > MOST_IDLE) own.values().next().value?.destroy();
  };
  const leave = (socket: Socket, address = '') => {
    const own = idle.get(address);
    if (own?.delete(socket) && !own.size) idle.delete(address);
  };
  server.on('connection', (socket: Socket) => {
    const address = socket.remoteAddress;
    rest(socket);
    socket.on('close', () => leave(socket, address));
  });
  server.on('request', ({ socket }, response) => {
    leave(socket, socket.remoteAddress);
    response.on('close', () => rest(socket));
  });
  server.on('upgrade', ({ socket }) => leave(socket as Socket, socket.remoteAddress));
}
