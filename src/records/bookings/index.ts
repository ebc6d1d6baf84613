export * from './booked-day';
export * from './deposit';
export * from './options';
export * from './time';
