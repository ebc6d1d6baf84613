import { type AddressInfo, createServer, type Socket } from 'node:net';
import { Writable } from 'node:stream';

export const MAX_JOB_BYTES = 2 ** 20;
const KEPT_JOBS = 100;

interface PrintedJob {
  id: number;
  /** The address it was sent to, or the name of a pretended printer. */
  printer: string;
  /** When its connection was opened. */
  at: Date;
  bytes: Buffer;
}

/** A network printer without paper: it listens on a loopback port and keeps the latest jobs. */
export class PaperPrinter {
  /** Oldest first. */
  readonly jobs: PrintedJob[] = [];
  /** "127.0.0.1:9100", as a printer record holds it; undefined until it was first switched on. */
  address?: string;
  private port = 0;
  private lastId = 0;
  private readonly connections = new Set<Socket>();
  private readonly server = createServer(socket => {
    this.connections.add(socket);
    const intake = this.intake(this.address ?? '').on('error', () => socket.destroy());
    socket.on('error', () => socket.destroy());
    socket.on('close', () => this.connections.delete(socket)).pipe(intake);
  });

  get on() {
    return this.server.listening;
  }

  /** On the port it had before, unless another is given; when that one is taken, on any. */
  async switchOn(port = this.port): Promise<this> {
    if (!this.on) await this.listen(port).catch(() => this.listen(0));
    this.port = (this.server.address() as AddressInfo).port;
    this.address = `127.0.0.1:${this.port}`;
    return this;
  }

  async switchOff() {
    for (const socket of this.connections) socket.destroy();
    await new Promise(resolve => this.server.close(resolve));
  }

  clear() {
    this.jobs.length = 0;
  }

  /** Takes one job, which counts as printed once its sender has ended it. */
  intake(printer: string): Writable {
    const at = new Date();
    const chunks: Buffer[] = [];
    let size = 0;
    return new Writable({
      write: (chunk: Buffer, _, done) => {
        size += chunk.length;
        if (size > MAX_JOB_BYTES) return done(new Error('The job is too long.'));
        chunks.push(chunk);
        done();
      },
      final: done => {
        // A device that only looks whether the printer is there sends nothing.
        if (size) this.jobs.push({ id: ++this.lastId, printer, at, bytes: Buffer.concat(chunks) });
        if (this.jobs.length > KEPT_JOBS) this.jobs.shift();
        done();
      },
    });
  }

  private listen(port: number) {
    return new Promise<void>((resolve, reject) => this.server.once('error', reject).listen(port, '127.0.0.1', resolve));
  }
}
