import type { Backend } from '../function';
import { sendSms } from './send-sms';

export const sms: Backend = { functions: {}, triggers: { sendSms } };
