import type { Dial } from './tcp-port';

const hex = (bytes: Uint8Array) => Array.from(bytes, byte => byte.toString(16).padStart(2, '0')).join('');

/** The shell's socket plug-in. It cannot close one side alone, but its write ends only after the bytes were flushed. */
export const dialByPlugin: Dial = async (ipAddress, port) => {
  const { DataEncoding, TcpSocket } = await import('capacitor-tcp-socket');
  const { client } = await TcpSocket.connect({ ipAddress, port });
  const end = async () => {
    await TcpSocket.disconnect({ client });
  };
  return {
    write: bytes => TcpSocket.send({ client, data: hex(bytes), encoding: DataEncoding.HEX }),
    end,
    drop: () => void end().catch(() => undefined),
  };
};
