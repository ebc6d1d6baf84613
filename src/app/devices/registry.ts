import { addDays, type DeviceRegistration, type StorageSnapshot, toDate } from '#records';
import { deviceKeys } from '../device-keys';

export const REFRESH_ID = 'refresh';
const COPY_LASTS_DAYS = 30;

export const stampOf = (copy: StorageSnapshot | undefined) => (copy?.storageData ? toDate(copy.storageData) : undefined);

const isTablet = (copy: StorageSnapshot | undefined) => !!copy?.[deviceKeys.lock_clientTablet.name];

/** Also once the device has become a table's tablet, or is none any more. */
export function isCopyDue(copy: StorageSnapshot, stored: StorageSnapshot | undefined, now: Date): boolean {
  const stamp = stampOf(copy);
  return isTablet(copy) !== isTablet(stored) || (!!stamp && addDays(stamp, COPY_LASTS_DAYS) <= now);
}

/** What a change for this device is addressed to. */
export const addressOf = ({ manufacturer, userAgent, deviceId }: DeviceRegistration) => (manufacturer === 'Web' ? userAgent : deviceId);
