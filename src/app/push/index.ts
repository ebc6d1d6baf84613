export { type OutgoingPush, PushSender } from './push-sender';
