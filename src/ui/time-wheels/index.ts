export { findActiveTime, pickOpeningHours, pickTime, pickWindow } from './time-wheels';
