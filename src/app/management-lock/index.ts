export { ManagementLock } from './management-lock';
