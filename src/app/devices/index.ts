import { modal } from '#ui';

export { CustomerScreenSwitch } from './customer-screen-switch';
export { modeQuestion, preparingTimeQuestion } from './device-info/mode-questions';
export { DeviceService } from './device.service';
export { StoredSettings } from './stored-settings';

export const deviceInfoModal = modal(() => import('./device-info/device-info.component').then(m => m.DeviceInfoComponent), {
  cssClass: 'servoraTheme panel_modal',
  backdropDismiss: false,
});
