import { userPath } from '#records';
import { tellFailure, tellIfQueued } from '#ui';
import type { MyaccountPage } from './myaccount.page';

/** A device holds these topics while it refuses notices of customers' orders, or of staff's. */
export const REFUSALS = { co: 'rej_co', so: 'rej_so' };

/** The person's own notices, or one of the two kinds of orders. */
export type NoticeKind = 'ps' | keyof typeof REFUSALS;

const LONGEST_ALARM = 60;

export async function notiset(page: MyaccountPage, kind: NoticeKind) {
  const { gv, authdata, noti_ps, noti_co, noti_so } = page;
  gv.set_notireject([...(noti_co ? [] : [REFUSALS.co]), ...(noti_so ? [] : [REFUSALS.so])]);
  if (!page.shell.native || !gv.user) return;

  const topic = kind === 'ps' ? gv.user.uid : REFUSALS[kind];
  if ({ ps: noti_ps, co: !noti_co, so: !noti_so }[kind]) {
    gv.set_subscribe_notilist(topic);
    await authdata.scribefcm(topic);
  } else {
    gv.remove_subscribe_notilist(topic);
    await authdata.clearfcm(topic);
  }
}

export async function stopnoti_alert(page: MyaccountPage) {
  const typed = await page.messages.prompt({
    header: 'Set time to stop notification',
    message: '0 ~ 60',
    field: { type: 'number', placeholder: 'number only', label: 'Sotp Noti' },
    ok: 'Set',
  });
  if (typed === undefined) return;
  const seconds = Number(typed);
  if (seconds >= 0 && seconds <= LONGEST_ALARM) await storeAlarm(page, page.gv.user?.uid, seconds);
  else page.messages.toast('Please enter number in 0 ~ 60');
}

/** The session brings the stored value into `gv`, also the old one after a refusal. */
export async function storeAlarm({ db, messages }: MyaccountPage, uid: string | undefined, stopnotisound_sec: number) {
  try {
    if (uid) tellIfQueued(messages, await db.update(userPath(uid), { stopnotisound_sec }));
  } catch (error) {
    tellFailure(messages, 'The seconds were not saved.', error);
  }
}
