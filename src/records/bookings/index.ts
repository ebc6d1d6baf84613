export * from './booked-day';
export * from './deposit';
export * from './notice';
export * from './options';
export * from './time';
