export { changeAlert } from '../change-alert';
export { OrderLinesComponent } from './order-lines.component';
