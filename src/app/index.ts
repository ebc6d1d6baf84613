export { deviceKeys, mayLeaveDevice } from './device-keys';
export type { AutoConfirmMode, ContactLimit, LocationSetting, ReceiptOptions, TyroPairing } from './device-settings';
export { fetchedAhead } from './fetch-ahead';
export { GlobalVarService } from './global-var.service';
export { placeholder } from './placeholder/placeholder';
export { ServerTimeService, type ZonedTime } from './server-time.service';
export { AuthDataService } from './session/auth-data.service';
export type { SessionUser } from './session/session-user';
