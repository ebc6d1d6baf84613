import { collectionPath, docPath } from './paths';
import type { Stamp } from './stamp';
import type { StoredRole } from './user';

/** A copy of a device's storage, one entry a key. Its `storageData` is when the device last took one. */
export type StorageSnapshot = { storageData?: Stamp | Date | null } & Record<string, unknown>;

export interface DeviceUser {
  name: string | null;
  uid: string;
  timezone: string;
  shopRole: StoredRole | null;
  isAdmin: boolean | null;
}

/** `list/{shopkey}/Devices/{deviceId}`: a phone or tablet that runs the app for the shop. */
export interface DeviceRegistration {
  deviceId: string;
  /** The id, until somebody names it. */
  name: string;
  storageData?: StorageSnapshot;
  /** The copy before the last refresh. */
  prevStorageData?: StorageSnapshot;
  user?: DeviceUser;
  createdDate: Stamp | Date;
  model: string;
  manufacturer: string;
  version?: string;
  isDeviceIdChanged: boolean | null;
  userAgent?: string;
  /** Stored only once the device has written its whole registration back. */
  id?: string;
}

export const devicesPath = (shopkey: string) => collectionPath<DeviceRegistration>('list', shopkey, 'Devices');

/** `list/{shopkey}/Devices/refresh`: while `refresh` is true, every device checks its registration. */
export interface DeviceRefresh {
  refresh: boolean;
  /** The device that is to store the values of `action`. */
  uuid?: string;
  action?: Record<string, unknown>;
}

export const deviceRefreshPath = (shopkey: string) => docPath<DeviceRefresh>(devicesPath(shopkey), 'refresh');
