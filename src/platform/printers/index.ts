export { type BluetoothDevice, BluetoothPort, type Characteristic } from './bluetooth-port';
export { type TcpConnection, TcpPort } from './tcp-port';
export { type UsbIdentity, UsbPort } from './usb-port';
