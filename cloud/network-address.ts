import { createSocket } from 'node:dgram';
import { once } from 'node:events';
import { type AddressInfo, isIPv6 } from 'node:net';
import { networkInterfaces } from 'node:os';

export const isLoopback = (address = '') => /^(::1$|(::ffff:)?127\.)/.test(address);

export const originAt = (address: string, port?: number) => `http://${isIPv6(address) ? `[${address}]` : address}:${port}`;

/** How other devices on the network reach what listens there. Nothing where only this computer does. */
export async function networkOrigin({ address, port }: AddressInfo): Promise<string | undefined> {
  if (isLoopback(address)) return undefined;
  const own = ['0.0.0.0', '::'].includes(address) ? await networkAddress() : address;
  return own && originAt(own, port);
}

/** Any address elsewhere will do: nothing is sent there. */
const ELSEWHERE = '192.0.2.1';

/** Of several, the one from which this computer reaches others: no phone could open that of a virtual machine. */
async function networkAddress() {
  const socket = createSocket('udp4');
  try {
    socket.connect(9, ELSEWHERE);
    await once(socket, 'connect');
    return socket.address().address;
  } catch {
    // A network without a way out.
    const addresses = Object.values(networkInterfaces()).flatMap(found => found ?? []);
    return addresses.find(({ family, internal }) => family === 'IPv4' && !internal)?.address;
  } finally {
    socket.close();
  }
}
