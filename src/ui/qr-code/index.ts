export { QrCodeComponent } from './qr-code.component';
export { qrJpeg, qrPicture } from './qr-picture';
