export { DigitalSignageComponent } from './digital-signage.component';
