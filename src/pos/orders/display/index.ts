// What a display needs, which never changes an order's lines.
export { Connection } from '../connection';
export * from '../day';
export { type Conclusion, OrderProgress, type Progress } from '../order-progress';
