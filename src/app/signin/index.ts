export { failureText } from './checks';
