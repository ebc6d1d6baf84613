export { ManagementLock, OTHER_WAY } from './management-lock';
