export { GuestScreen } from './guest-screen';
