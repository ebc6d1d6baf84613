export { askForCashEntry } from './entry-question';
