import type { Backend } from '../function';
import { checkPasscode } from './check-passcode';
import { getNotiToken } from './get-noti-token';
import { getServerTime } from './get-server-time';
import { newOrderNotice } from './new-order-notice';
import { getOnboardingLink, onboarding } from './onboarding';
import { sendNoti } from './send-noti';

export const app: Backend = {
  functions: { checkPasscode, getNotiToken, getOnboardingLink, getServerTime, onboarding, sendNoti },
  triggers: { newOrderNotice },
};
