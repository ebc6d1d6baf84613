// Loaded with import(), and only inside the phone shell.
export { FCM } from '@capacitor-community/fcm';
export { KeepAwake } from '@capacitor-community/keep-awake';
export { NativeAudio } from '@capacitor-community/native-audio';
export { BarcodeScanner } from '@capacitor-mlkit/barcode-scanning';
export { App } from '@capacitor/app';
export { Browser } from '@capacitor/browser';
export { Clipboard } from '@capacitor/clipboard';
export { Device } from '@capacitor/device';
export { Directory, Filesystem } from '@capacitor/filesystem';
export { Geolocation } from '@capacitor/geolocation';
export { Keyboard, KeyboardResize } from '@capacitor/keyboard';
export { LocalNotifications } from '@capacitor/local-notifications';
export { Network } from '@capacitor/network';
export { PushNotifications } from '@capacitor/push-notifications';
export { Share } from '@capacitor/share';
export { SplashScreen } from '@capacitor/splash-screen';
export { StatusBar, Style } from '@capacitor/status-bar';
