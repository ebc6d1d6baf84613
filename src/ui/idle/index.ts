export { IdleGuard } from './idle-guard';
