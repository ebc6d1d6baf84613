export { EmailService } from './email.service';
