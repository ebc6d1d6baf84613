export { TimeFieldComponent } from './time-field.component';
