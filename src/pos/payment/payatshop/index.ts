export { payatshopModal, PayPage } from './pay-page';
