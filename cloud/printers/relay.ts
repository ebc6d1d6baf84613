import type { IncomingMessage } from 'node:http';
import { BlockList, connect, isIPv4 } from 'node:net';
import type { Writable } from 'node:stream';
import { type WebSocket, WebSocketServer } from 'ws';
import { isFromThisMachine, type Upgrade, type UpgradeService } from '../http';
import { boundMessages } from '../upgrades';
import { MAX_JOB_BYTES, type PaperPrinter } from './paper-printer';

/** Longer than the app waits, so that it is the app that gives up first. */
const IDLE_LIMIT_MS = 30_000;

const SIGN_IN_LIMIT_MS = 10_000;

/** Far more than a job takes. Somebody who has left the shop would otherwise print there for as long as they kept a connection. */
const CONNECTION_LIMIT_MS = 120_000;

/** Whether the bearer of this `Authorization` may use printers. Throws for a token that is not valid. */
export type MayPrint = (authorization: string | undefined, project: string, request: IncomingMessage) => Promise<boolean>;

const nearby = new BlockList();
nearby.addSubnet('127.0.0.0', 8);
nearby.addSubnet('10.0.0.0', 8);
nearby.addSubnet('172.16.0.0', 12);
nearby.addSubnet('192.168.0.0', 16);

interface Circumstances {
  ownPorts: readonly number[];
  paperAddress?: string;
  fromThisMachine: boolean;
}

/** Why the relay will not connect there, if it will not. Names are refused: they could resolve to anything. */
export function refusal(host: string, port: number, { ownPorts, paperAddress, fromThisMachine }: Circumstances): string | undefined {
  if (!isIPv4(host) || !nearby.check(host)) return 'A printer needs an address of the local network.';
  if (!Number.isInteger(port) || port < 1 || port > 65_535) return 'A port is a number from 1 to 65535.';
  // Through the relay a caller would arrive from the loopback address, which the control page trusts.
  if (ownPorts.includes(port)) return 'The cloud is not a printer.';
  const keptPrivate = host.startsWith('127.') && `${host}:${port}` !== paperAddress;
  return keptPrivate && !fromThisMachine ? "This computer's own ports are closed to other devices." : undefined;
}

/** Every job begins with "initialise". No other service's protocol does, so the relay is of no use against one. */
const isPrintJob = (bytes: Buffer) => bytes[0] === 0x1b && bytes[1] === 0x40;

/**
 * Lets a browser print: `/printers/relay?project=…&host=…&port=…`. The first message is the sign-in token, which in the
 * address would end up in a proxy's log. It opens a TCP connection; binary messages are written to that and a text message
 * ends it. Each step is answered with one message; a failure closes the WebSocket with the reason.
 * With `pretended=NAME` in place of host and port the bytes go straight to the paper printer.
 */
export class PrinterRelay implements UpgradeService {
  private readonly server = new WebSocketServer({ noServer: true, maxPayload: MAX_JOB_BYTES });

  constructor(
    private readonly paper: PaperPrinter,
    private readonly mayPrint: MayPrint,
    private readonly ownPorts: () => number[],
    /** Behind a proxy that rewrites `Host`, every device looks like this machine. */
    private readonly mayHaveProxy: boolean,
  ) {}

  matches(url: URL) {
    return url.pathname === '/printers/relay';
  }

  upgrade({ request, socket, head, url: { searchParams } }: Upgrade) {
    this.server.handleUpgrade(request, socket, head, browser => {
      boundMessages(browser);
      const impatience = setTimeout(() => browser.terminate(), SIGN_IN_LIMIT_MS);
      const end = setTimeout(() => browser.terminate(), CONNECTION_LIMIT_MS);
      browser.on('error', () => browser.terminate());
      browser.on('close', () => [impatience, end].forEach(clearTimeout));
      browser.once('message', async (token: Buffer) => {
        const isAdmitted = await this.admits(token.toString(), searchParams.get('project') ?? '', request);
        if (!isAdmitted) return fail(browser, 'Only the signed-in staff of an approved shop can print.');
        clearTimeout(impatience);
        if (browser.readyState === browser.OPEN) this.open(browser, searchParams, request);
      });
    });
  }

  private async admits(token: string, project: string, request: IncomingMessage) {
    try {
      return await this.mayPrint(`Bearer ${token}`, project, request);
    } catch {
      return false;
    }
  }

  private open(browser: WebSocket, target: URLSearchParams, request: IncomingMessage) {
    const pretended = target.get('pretended');
    if (pretended) {
      carry(browser, this.paper.intake(pretended.slice(0, 40)));
      return browser.send('open');
    }
    const [host, port] = [target.get('host') ?? '', Number(target.get('port'))];
    const why = refusal(host, port, {
      ownPorts: this.ownPorts(),
      paperAddress: this.paper.address,
      fromThisMachine: !this.mayHaveProxy && isFromThisMachine(request),
    });
    if (why) return fail(browser, why);
    const printer = connect({ host, port, timeout: IDLE_LIMIT_MS }, () => browser.send('open'));
    printer.on('timeout', () => printer.destroy(new Error('The printer does not answer.')));
    printer.on('close', () => fail(browser, 'The printer closed the connection.'));
    // Status bytes that nobody reads would turn the orderly end into a reset.
    carry(browser, printer.resume());
  }
}

function carry(browser: WebSocket, printer: Writable) {
  let begun = false;
  printer.on('error', error => fail(browser, error.message));
  browser.on('close', () => printer.writableEnded || printer.destroy());
  browser.on('message', (bytes: Buffer, isBinary) => {
    if (browser.readyState !== browser.OPEN) return;
    if (!isBinary) {
      printer.end(() => {
        browser.send('ended');
        browser.close();
      });
    } else if (!begun && !isPrintJob(bytes)) fail(browser, 'This is not a print job.');
    // The app waits for each answer. Whoever does not would fill the cloud's memory in seconds.
    else if (printer.writableLength > MAX_JOB_BYTES) fail(browser, 'The printer does not keep up.');
    else {
      begun = true;
      printer.write(bytes, error => error || browser.send('written'));
    }
  });
}

const fail = (browser: WebSocket, why: string) => browser.close(1011, why.slice(0, 100));
