export * from './booked-day';
export * from './deposit';
export * from './offer';
export * from './options';
export * from './room';
export * from './time';
export * from './wording';
