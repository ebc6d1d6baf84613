export { PrintJob } from './print-job';
