export { findActiveTime, pickTime, pickWindow } from './time-wheels';
