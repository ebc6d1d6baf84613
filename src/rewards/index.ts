export { CustomerDevices } from './customer-devices';
export { earnPointModal, loyaltyScreenModal, popUpModal } from './dialogs';
export { ALREADY_EARNED, type Earning, isAtRest, isAtTill } from './earn-point/earning';
export { LoyaltyService } from './loyalty.service';
