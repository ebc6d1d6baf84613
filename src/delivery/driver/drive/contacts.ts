import { serverTime } from '#platform';
import { deliveryPath, dialNumber } from '#records';
import { askOnce } from '#ui';
import { copyClipboard, dial } from '#ui/dial';
import type { DriverPage } from '../driver.page';

export const sendWaitingFood = (page: DriverPage) =>
  sendNoti(page, 'sentWaitingNoti', 'Driver is still waiting at the restaurant.', 'Your food is taking little more time to prepare.');

export const sendArrivalNoti = (page: DriverPage) => sendNoti(page, 'sentArrivingNoti', 'Driver has arrived', 'Please collect your order');

/** The stamp takes the button away, so a notice that did not go out gets none, and can be tried again. */
async function sendNoti(page: DriverPage, stamp: 'sentWaitingNoti' | 'sentArrivingNoti', title: string, body: string) {
  const { item: job, heldForJob: held, messages } = page;
  if (!job || held.has(stamp)) return;
  const uid = job.customer?.uid;
  try {
    if (uid) await held.latest(stamp, page.functions.get('/sendNoti', { uid, title, body, sound: 'default' }, { relay: true }));
    messages.toast(uid ? 'Notification has sent.' : 'Customer needs to update SERVORA');
    await page.db.update(deliveryPath(job.id), { [stamp]: serverTime() }).catch(error => console.warn('A notice was not noted.', error));
  } catch (error) {
    console.warn('A notice did not go out.', error);
    messages.toast('Please call to the restaurant.');
  }
  held.release(stamp);
}

export async function contactTo(page: DriverPage, contact: string | null | undefined) {
  const ask = () => page.messages.sheet({ header: contact || 'Contact', buttons: ['Call', 'SMS', 'Copy', 'Cancel'] });
  const way = await askOnce(page.heldForJob, 'contact', ask);
  const number = dialNumber(contact);
  if (way === 'Copy' && number) await copyClipboard(page, number, `Contact. ${number} has been copied.`);
  else if (way) dial(page, contact, { sms: way === 'SMS' });
}
