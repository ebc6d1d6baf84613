export { type BluetoothDevice, BluetoothPort, type Characteristic } from './bluetooth-port';
export { PretendedBluetooth } from './bluetooth-pretended';
export { type Dial, type TcpConnection, TcpPort } from './tcp-port';
export { type UsbIdentity, UsbPort } from './usb-port';
export { PretendedUsb } from './usb-pretended';
export { RelayAway } from './tcp-relay';
