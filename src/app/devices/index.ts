import { modal } from '#ui';

export { DeviceService } from './device.service';

export const deviceInfoModal = modal(() => import('./device-info/device-info.component').then(m => m.DeviceInfoComponent), {
  cssClass: 'servoraTheme panel_modal',
  backdropDismiss: false,
});
