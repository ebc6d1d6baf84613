export { askPasscode, forManagement } from './passcode';
