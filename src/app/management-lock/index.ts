export { hasLocks, ManagementLock, OTHER_WAY } from './management-lock';
