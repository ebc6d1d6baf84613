export { askPasscode } from './passcode';
