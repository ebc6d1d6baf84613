export { LoyaltyService } from './loyalty.service';
