export { checkManagersCode } from './check-managers-code';
export { GuestScreen } from './guest-screen';
