import type { Backend } from '../function';
import { smsSubscribers, smsVisits } from './audience';
import { confirmSmsCampaign } from './confirm-campaign';
import { optOut, optOutShop } from './opt-out';
import { countSubscribersOrder } from './order-statistics';
import { queueSentCampaign, sendDueCampaigns } from './send-campaign';
import { sendSms, sendWaitingSms } from './send-sms';

export const sms: Backend = {
  functions: { smsSubscribers, smsVisits, confirmSmsCampaign, optOutShop, optOut },
  triggers: { sendSms, queueSentCampaign, countSubscribersOrder },
  jobs: { sendDueCampaigns, sendWaitingSms },
};
