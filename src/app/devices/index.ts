export { DeviceService } from './device.service';

export const loadDeviceInfoComponent = () => import('./device-info/device-info.component').then(m => m.DeviceInfoComponent);
export const deviceInfoFrame = { cssClass: 'servoraTheme panel_modal', backdropDismiss: false };
