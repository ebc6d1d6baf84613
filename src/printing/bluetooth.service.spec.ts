/*
 * Runs the Bluetooth service against the simulated port that `till` builds. A case sets the port's
 * behaviour through fields of `central`, such as `writing` or `connecting`, then reads the outcome
 * from the pieces written, the links, and the toasts and alerts shown to the person. Where pauses
 * matter, `stopTheClock` supplies the function that moves time on.
 */
import { expect, it, vi } from 'vitest';
import { printer } from '#testing';
import { stopTheClock, till } from './printing.fixture';

const ADDRESS = '66:22:4A:10:C3:01';
const NOT_AVAILABLE = [expect.stringMatching(/^Bluetooth printer is not available\n/)];
/**
 * The filling marks a job, so that the first byte of a piece tells which job it came from.
 */
const job = (length: number, filling = 0) => new Uint8Array(length).fill(filling);

it('links when a write fails, and writes overlapping jobs in pieces, one job after the other', async () => {
  const { bluetoothService, pieces } = await till();
  // Nothing is linked yet, so the first write fails and `print` makes the link itself. 1300 bytes
  // give 512 + 512 + 276, the empty job writes nothing, and 1024 gives two full pieces.
  await Promise.all([job(1300, 1), job(0), job(1024, 2)].map(bytes => bluetoothService.print(ADDRESS, '18f0', '2af1', bytes)));
  expect(pieces.map(piece => `${piece[0]}:${piece.length}`)).toEqual(['1:512', '1:512', '1:276', '2:512', '2:512']);
});

it('prints once more at most, then says so, and takes the next job', async () => {
  const { bluetoothService, central, person, pieces } = await till();
  const write = vi.spyOn(central, 'write');
  central.writing = 'refuse';
  await expect(bluetoothService.print(ADDRESS, '18f0', '2af1', job(1300))).rejects.toThrow('refuses');
  // Each try stops at its first refused piece, so two tries make two writes although 1300 bytes
  // need three pieces.
  expect(write).toHaveBeenCalledTimes(2);
  expect(person.alerts).toEqual(NOT_AVAILABLE);

  central.writing = 'succeed';
  // A job that failed must not block the queue of its printer.
  await bluetoothService.print(ADDRESS, 'stale', 'stale', job(1));
  expect(pieces).toHaveLength(1);
});

it('retries three times before it gives a printer up', async () => {
  const { bluetoothService, central, person } = await till();
  const pass = stopTheClock();
  central.connecting = 'refuse';
  // Both run together because `connect` cannot settle until the clock moves: three retries, each
  // after a pause of 1000 ms, take 3000.
  await Promise.all([expect(bluetoothService.connect(ADDRESS)).rejects.toThrow('refuses'), pass(3000)]);
  expect(person.toasts).toEqual([1, 2, 3].map(n => `Connecting to Bluetooth printer - Retrying..${n}`));
  expect(person.alerts).toEqual(NOT_AVAILABLE);
});

it('marks a lost link and regains it, but not one that was ended', async () => {
  const { bluetoothService, central, gv } = await till();
  const pass = stopTheClock();
  // The states follow the positions in this list, so the Bluetooth printer is the second one.
  gv.printer_setting = [printer(), printer({ type: 'Bluetooth', ip: ADDRESS })];
  await bluetoothService.connect(ADDRESS);
  // Cut at the port and not through the service, so it counts as a loss and is regained after one
  // pause.
  await central.disconnect(ADDRESS);
  expect(gv.bluetoothConnectState).toEqual([false, false]);
  await pass(1000);
  expect(gv.bluetoothConnectState).toEqual([false, true]);

  await bluetoothService.disconnect(ADDRESS);
  // Five times the retry pause, to show that a link ended through the service is not sought again.
  await pass(5000);
  expect([gv.bluetoothConnectState, central.links.size]).toEqual([[false, false], 0]);
});

// Five parts between hyphens mark an address given by iOS. Each row pairs a platform with an
// address of the other, and `connect` then resolves to undefined instead of failing.
it.each([
  ['android', '7B1E6A52-90C4-4D0B-8E11-3F5A2C9D0001', 'iOS'],
  ['ios', ADDRESS, 'Android'],
] as const)('on %s refuses the address %s', async (platform, address, other) => {
  const { bluetoothService, central, person } = await till();
  central.platform = platform;
  expect(await bluetoothService.connect(address)).toBeUndefined();
  expect(person.alerts).toEqual([expect.stringContaining(`Failed to connect\nYour bluetooth printer connect with ${other} device.`)]);
  expect(central.links.size).toBe(0);
});

it('writes to the plain writable characteristic that can do most', async () => {
  const { bluetoothService, central } = await till();
  // c1 is out for its signed writes and c4 because it lacks the exact property `Write`. c2 and c3
  // tie with three properties each, and the stable sort keeps the earlier one.
  central.characteristics = [
    ['Write', 'Read'],
    ['Write', 'Read', 'Notify', 'AuthenticateSignedWrites'],
    ['Write', 'Read', 'Notify'],
    ['Write', 'Read', 'Indicate'],
    ['WriteWithoutResponse', 'Read', 'Notify', 'Indicate'],
  ].map((properties, at) => ({ service: 's', characteristic: `c${at}`, properties }));
  expect(await bluetoothService.connect(ADDRESS)).toEqual({ service: 's', characteristic: 'c2' });
});

it.each([
  ['provide', ['CB-80 Printer']],
  ['all', ['CB-80 Printer', 'Label Printer']],
])('a short scan in mode "%s" lists each device once', async (mode, names) => {
  const { bluetoothService, central } = await till();
  stopTheClock();
  // Every device now reports twice, yet each name may appear once. Mode "provide" keeps only names
  // that contain "CB".
  central.devices = [...central.devices, ...central.devices];
  expect((await bluetoothService.scanForPrinters(mode)).map(({ name }) => name)).toEqual(names);
});
