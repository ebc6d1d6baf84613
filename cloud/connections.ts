import type { Server } from 'node:http';
import type { Socket } from 'node:net';
import { Latest } from './shares';

/** Of one address. A browser keeps six, so these are a hundred and sixty phones. */
const MOST_IDLE = 1000;

/** Ends the connections that have been idle for longest when an address has too many: a browser opens another when it needs one. */
export function boundIdleConnections(server: Server) {
  const idle = new Latest<Socket>(MOST_IDLE, socket => socket.destroy());
  const rest = (socket: Socket) => {
    if (socket.remoteAddress && !socket.destroyed) idle.add(socket.remoteAddress, socket);
  };
  const leave = (socket: Socket, address = '') => idle.remove(address, socket);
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
