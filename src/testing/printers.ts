import { once } from 'node:events';
import { connect } from 'node:net';
import { onTestFinished } from 'vitest';
import type { Dial } from '#platform/printers';
import type { PrinterSetting } from '#records';
import { PaperPrinter } from '../../cloud/printers/paper-printer';
import { textOf } from '../../cloud/printers/read-job';

export { type Mark, readJob, textOf } from '../../cloud/printers/read-job';

/** Node's own sockets. A test reaches no printer but those on this machine. */
export const dialByNode: Dial = async (host, port) => {
  if (!host.startsWith('127.')) throw new Error(`${host} is not on this machine.`);
  const socket = connect(port, host).resume();
  await once(socket, 'connect');
  // A failure is also handed to the write that meets it.
  socket.on('error', () => undefined);
  return {
    write: bytes => new Promise((resolve, reject) => socket.write(bytes, error => (error ? reject(error) : resolve()))),
    end: () => new Promise(resolve => socket.end(resolve)),
    drop: () => socket.destroy(),
  };
};

export const printer = (fields: Partial<PrinterSetting> = {}): PrinterSetting => ({
  name: 'Kitchen',
  type: 'Tcp/Ip',
  ip: '127.0.0.1:9',
  ...fields,
});

/** A network printer for the length of one test: put its `record` into the shop's list, and poll `printed()`. */
export async function listeningPrinter(fields: Partial<PrinterSetting> = {}) {
  const paper = await new PaperPrinter().switchOn();
  onTestFinished(() => paper.switchOff());
  return Object.assign(paper, {
    record: printer({ ...fields, ip: paper.address }),
    /** The text of each job that has arrived. */
    printed: () => paper.jobs.map(({ bytes }) => textOf(bytes).join('\n')),
  });
}
