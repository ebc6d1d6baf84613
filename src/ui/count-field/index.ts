export { CountFieldComponent, typedCount } from './count-field.component';
