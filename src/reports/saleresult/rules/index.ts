export { paymentCard, salesCard } from './summary';
