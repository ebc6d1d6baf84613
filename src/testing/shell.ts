import { onTestFinished } from 'vitest';
import NodeSocket from 'ws';
import { SimulatedShell, type Simulation } from '#platform';

let phones = 0;

/** A phone for one test. With `cloud` it gets that cloud's pushes; with `db`, losing the network cuts the database off. */
export function simulatedShell(simulation: Partial<Simulation> = {}): SimulatedShell {
  const shell = new SimulatedShell({
    platform: 'android',
    deviceId: `phone-${++phones}`,
    openSocket: url => new NodeSocket(url) as unknown as WebSocket,
    ...simulation,
  });
  onTestFinished(() => shell.push.close());
  return shell;
}
