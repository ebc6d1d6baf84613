import type { Backend } from '../function';
import { maps } from '../maps';
import { checkPasscode } from './check-passcode';
import { getNotiToken } from './get-noti-token';
import { getServerTime } from './get-server-time';
import { getWebOrigin } from './get-web-origin';
import { newOrderNotice } from './new-order-notice';
import { getOnboardingLink, onboarding } from './onboarding';
import { sendNoti } from './send-noti';

export const app: Backend = {
  functions: { checkPasscode, getNotiToken, getOnboardingLink, getServerTime, getWebOrigin, maps, onboarding, sendNoti },
  triggers: { newOrderNotice },
};
