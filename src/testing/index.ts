export { memoryStorage } from './storage';
