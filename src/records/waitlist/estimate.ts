import { HOUR_MS } from '../durations';
import { toDate } from '../stamp';
import type { PlaceInLine } from '../waiting-list';
import { isInLine } from './line';
import type { WaitSettings } from './settings';

export const FEWEST_SEATINGS = 5;

type Estimating = Pick<WaitSettings, 'waitIntervalWork' | 'timeinterval'>;

/** The mean wait, in whole minutes, of the parties seated in the last hour; nothing while they are too few. */
export function autoEstimate(parties: readonly PlaceInLine[], now: Date): number | undefined {
  const seconds = (moment: Date) => Math.floor(moment.getTime() / 1000);
  const waits = parties
    .flatMap(({ status, createdate, confirmdate }) => {
      const seated = toDate(confirmdate);
      const isRecent = status === 'confirm' && seated && now.getTime() - seated.getTime() < HOUR_MS;
      return isRecent ? [seconds(seated) - seconds(toDate(createdate))] : [];
    })
    .filter(wait => wait > 0);
  return waits.length < FEWEST_SEATINGS ? undefined : Math.floor(waits.reduce((sum, wait) => sum + wait) / waits.length / 60);
}

/** The minutes that the kiosk tells the next guest, from the day's parties. Nothing in mode "off", or without an interval. */
export function kioskEstimate({ waitIntervalWork, timeinterval }: Estimating, parties: readonly PlaceInLine[], now: Date) {
  if (waitIntervalWork === 'off') return undefined;
  if (waitIntervalWork === 'fixed') return timeinterval;
  if (waitIntervalWork === 'auto') return autoEstimate(parties, now) ?? timeinterval;
  return perTeam(timeinterval, parties.filter(isInLine).length);
}

/** A guest's own phone counts only those who have not been called, and goes by the team whatever the mode. */
export const phoneEstimate = ({ timeinterval }: Estimating, parties: readonly PlaceInLine[]) =>
  perTeam(timeinterval, parties.filter(({ status }) => status === 'wait').length);

const perTeam = (interval: number | undefined, teams: number) => (interval === undefined ? undefined : (teams + 1) * interval);

export const hoursAndMinutes = (minutes: number) => ({ hours: Math.floor(Math.max(minutes, 0) / 60), minutes: Math.max(minutes, 0) % 60 });

/** "1hr 15mins ", "2hrs ", and for no wait the empty text. */
export function estimateText(estimate: number): string {
  const { hours, minutes } = hoursAndMinutes(estimate);
  const part = (count: number, unit: string) => (count ? `${count}${unit}${count === 1 ? '' : 's'} ` : '');
  return part(hours, 'hr') + part(minutes, 'min');
}
