import { addDays, type DeviceRegistration, type StorageSnapshot, toDate } from '#records';
import { deviceKeys } from '../device-keys';

export const REFRESH_ID = 'refresh';
const COPY_LASTS_DAYS = 30;

export const stampOf = (copy: StorageSnapshot | undefined) => (copy?.storageData ? toDate(copy.storageData) : undefined);

/** Empty for a device that is no table's tablet. */
const tabletOf = (copy: StorageSnapshot | undefined) =>
  copy?.[deviceKeys.lock_clientTablet.name] ? `of table ${String(copy[deviceKeys.clientTablet_number.name])}` : '';

/** Also once the device has become a table's tablet, or that of another, or is none any more. */
export function isCopyDue(copy: StorageSnapshot, stored: StorageSnapshot | undefined, now: Date): boolean {
  const stamp = stampOf(copy);
  return tabletOf(copy) !== tabletOf(stored) || (!!stamp && addDays(stamp, COPY_LASTS_DAYS) <= now);
}

/** What a change for this device is addressed to. */
export const addressOf = ({ manufacturer, userAgent, deviceId }: DeviceRegistration) => (manufacturer === 'Web' ? userAgent : deviceId);
