// Functions, triggers and jobs in the forms that the hosted service runs.
import type { DocumentSnapshot } from 'firebase-admin/firestore';
import { onDocumentWritten } from 'firebase-functions/firestore';
import { onRequest } from 'firebase-functions/https';
import { onSchedule } from 'firebase-functions/scheduler';
import { addressOf } from '../address';
import type { Caller } from '../caller';
import { admitOrigin } from '../cors';
import type { CloudFunction, Job, Resources, Schedule, Trigger } from '../functions/function';
import { withCountedServices } from '../functions/paid-services';
import { parseObject } from '../http';
import { prepare, sendAnswer } from '../invocation';
import { answerFailure, urlOf } from '../router';
import { dataOf } from './documents';

export interface Host {
  /** Of the app's own pages. */
  origins: readonly string[];
  functionsBase: string;
  identify(authorization: string | undefined): Promise<Caller>;
  resources(uid?: string): Resources;
}

/** Callables too, since some of them are also asked by GET. Any page's preflight is answered; its request is refused. */
export const hostFunction = (name: string, found: CloudFunction, host: Host) =>
  onRequest({ cors: true, invoker: 'public' }, async (request, response) => {
    try {
      const url = urlOf(request);
      admitOrigin({ request, response, url }, host.origins);
      const run = await prepare(found, { request, url }, async () => parseObject(request.rawBody?.toString() || '{}'));
      const caller = await host.identify(request.headers.authorization);
      const uid = caller.kind === 'user' ? caller.uid : undefined;
      const path = url.pathname.replace(new RegExp(`^/(${name}(?=/|$)|$)`), '') || undefined;
      const { functionsBase } = host;
      const address = addressOf(request.headers['x-forwarded-for'] ?? request.socket.remoteAddress);
      const context = { ...host.resources(uid), caller, address, functionsBase, path };
      sendAnswer(response, await run(withCountedServices(context)));
    } catch (error) {
      answerFailure(request, response, error);
    }
  });

export const hostTrigger = (trigger: Trigger<object>, host: Pick<Host, 'resources'>) =>
  onDocumentWritten(`${trigger.collection}/{document}`, ({ data, document: path, params: all, time }) => {
    const { document: id, ...params } = all;
    const place = { path, id, params, at: new Date(time) };
    const read = (snapshot?: DocumentSnapshot) => snapshot && dataOf<object | undefined>(snapshot);
    const [before, after] = [read(data?.before), read(data?.after)];
    if (before && after) return trigger.changed?.({ ...place, before, after }, host.resources());
    if (after) return trigger.created?.({ ...place, after }, host.resources());
    return before && trigger.deleted?.({ ...place, before }, host.resources());
  });

/** By the clock, as in the local cloud: "every 30 minutes" would count from the deployment, and a shop's midnight be noticed late. */
function timesOf(schedule: Schedule) {
  if ('dailyAt' in schedule) return { schedule: `every day ${schedule.dailyAt}`, timeZone: schedule.timeZone };
  return { schedule: `*/${schedule.everyMinutes} * * * *` };
}

export const hostJob = (job: Job, host: Pick<Host, 'resources'>) =>
  onSchedule(timesOf(job.schedule), async () => {
    await job.run(host.resources());
  });
