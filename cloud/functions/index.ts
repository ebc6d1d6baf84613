/*
 * Merges the functions, triggers and jobs of the subsystems into three flat tables, once, when the
 * module loads. Names are not prefixed by subsystem: if two use the same name in a table, the one
 * later in `subsystems` silently replaces the earlier. Triggers and jobs may be left out.
 */
import { admin } from './admin';
import { app } from './app';
import { backoffice } from './backoffice';
import { bookings } from './bookings';
import { delivery } from './delivery';
import type { Backend } from './function';
import { home } from './home';
import { ordering } from './ordering';
import { pos } from './pos';
import { reports } from './reports';
import { rewards } from './rewards';
import { screens } from './screens';
import { sms } from './sms';
import { waitlist } from './waitlist';

const subsystems: Backend[] = [admin, app, backoffice, bookings, delivery, home, ordering, pos, reports, rewards, screens, sms, waitlist];

/** All that runs in the cloud. */
export const backend: Required<Backend> = {
  functions: Object.fromEntries(subsystems.flatMap(({ functions }) => Object.entries(functions))),
  triggers: Object.fromEntries(subsystems.flatMap(({ triggers = {} }) => Object.entries(triggers))),
  jobs: Object.fromEntries(subsystems.flatMap(({ jobs = {} }) => Object.entries(jobs))),
};
