import { type ChildProcess, spawn } from 'node:child_process';
import { once } from 'node:events';
import { readFileSync } from 'node:fs';
import { setTimeout as sleep } from 'node:timers/promises';
import { projectFile } from '../../../cloud/server';

/** The cloud as `npm start` runs it, so that it can be killed without a word. */
export class CloudProcess {
  private process?: ChildProcess;

  constructor(
    private readonly dataDir: string,
    private readonly port: number,
  ) {}

  async start() {
    const env = { ...process.env, DATA: this.dataDir, PORT: String(this.port), PAPER_PORT: '0', CONTROL_PORT: '0' };
    const started = spawn(process.execPath, ['--import', 'tsx', projectFile('cloud/main.ts')], {
      env,
      stdio: ['ignore', 'pipe', 'inherit'],
    });
    this.process = started;
    // It greets once it answers.
    await once(started.stdout, 'data');
    started.stdout.resume();
  }

  async killAndRestart(awayMs: number) {
    await this.end('SIGKILL');
    await sleep(awayMs);
    await this.start();
  }

  async end(signal: NodeJS.Signals) {
    const { process } = this;
    if (!process || process.exitCode !== null || process.signalCode) return;
    process.kill(signal);
    await once(process, 'exit');
  }

  /** Megabytes, as the system counts them. */
  get memory() {
    const [, kilobytes] = /VmRSS:\s+(\d+)/.exec(readFileSync(`/proc/${this.process?.pid}/status`, 'utf8')) ?? [];
    return Number(kilobytes) / 1024;
  }
}
