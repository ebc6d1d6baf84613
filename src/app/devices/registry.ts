import { addDays, type DeviceRegistration, type StorageSnapshot, toDate } from '#records';

export const REFRESH_ID = 'refresh';
const COPY_LASTS_DAYS = 30;

export const stampOf = (copy: StorageSnapshot | undefined) => (copy?.storageData ? toDate(copy.storageData) : undefined);

export function isCopyDue(copy: StorageSnapshot, now: Date): boolean {
  const stamp = stampOf(copy);
  return !!stamp && addDays(stamp, COPY_LASTS_DAYS) <= now;
}

/** What a change for this device is addressed to. */
export const addressOf = ({ manufacturer, userAgent, deviceId }: DeviceRegistration) => (manufacturer === 'Web' ? userAgent : deviceId);
