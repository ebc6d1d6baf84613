export { memoryStorage } from './storage';
export { Person, plainText } from './people';
export { simulatedShell } from './shell';
