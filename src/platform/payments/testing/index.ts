export { LocalTerminal } from '../eftpos/local-terminal';
export { UnseenPlatform } from './unseen-platform';
