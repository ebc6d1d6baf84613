import type { Backend } from '../function';
import { arrivesoon } from './arrivesoon';
import { checkFee } from './check-fee';
import { countRatings } from './count-ratings';
import { driverLeft, endJob, endOverdue } from './ends';
import { latestDeliveries } from './latest-deliveries';
import { jobAccepted, newOrderwithAccept } from './new-order-with-accept';
import { finishTips, tipconfirm } from './tipconfirm';

export const delivery: Backend = {
  functions: { arrivesoon, latestDeliveries, newOrderwithAccept, tipconfirm },
  triggers: { checkFee, countRatings, driverLeft, endJob, jobAccepted },
  jobs: { endOverdue, finishTips },
};
