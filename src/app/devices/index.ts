import { modal } from '#ui';

export { CustomerScreenSwitch } from './customer-screen-switch';
export { modeQuestion, preparingTimeQuestion } from './device-info/mode-questions';
export { StoredSettings } from './stored-settings';

export const deviceInfoModal = modal(() => import('./device-info/device-info.component').then(m => m.DeviceInfoComponent), {
  cssClass: 'servoraTheme panel_modal',
  backdropDismiss: false,
});

/** Only phones and tablets register themselves. */
export const loadDeviceService = () => import('./device.service').then(m => m.DeviceService);
