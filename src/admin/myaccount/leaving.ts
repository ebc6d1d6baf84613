import type { SessionUser } from '#app';
import { pause, serverTime, unlessSilent } from '#platform';
import { driverPath } from '#records';
import { enquiriesPath } from '#records/account';
import { tellFailure, tellIfQueued } from '#ui';
import type { MyaccountPage } from './myaccount.page';

const REASONS = {
  neveruse: 'Never use any services',
  resignin: 'I will sign-in again when I want to use',
  misunderstanding: "I can't find the purpose I want.",
  badux: 'Bad application experience',
  noreason: 'No reason',
};

export type Reason = keyof typeof REASONS;

const CONTACT = 'Contact Servora';
/** Long enough to read the thanks. */
const SIGN_OUT_AFTER_MS = 1500;

export async function signout({ gv, db, messages, authdata }: MyaccountPage) {
  // A record that cannot be read must not keep anybody signed in.
  const driver = gv.user && !db.offline && (await unlessSilent(db.current(driverPath(gv.user.uid)).catch(() => undefined)));
  if (driver && driver.ondrive) return void messages.toast('Please turn off driving state before sign out.');
  if (await messages.confirm({ header: 'Sign Out?', message: 'You can simply resign-in by your number', ok: 'Sign Out' }))
    await authdata.signout();
}

export async function memberWithdrawal(page: MyaccountPage) {
  const answer = await page.messages.alert({
    header: 'Withdraw member',
    subHeader: 'Are you sure you want to withdraw Servora member?',
    buttons: ['Cancel', CONTACT, 'Process withdrawal'],
  });
  if (answer) await (answer === CONTACT ? page.nav.navigateRoot('/contact') : page.beforeyougo());
}

export async function beforeyougo(page: MyaccountPage) {
  const answer = await page.messages.chooseManyAnd({
    header: 'Before you leave',
    message: 'Please let us know why you want to withdraw',
    options: Object.entries(REASONS).map(([value, label]) => ({ label, value: value as Reason })),
    buttons: ['Cancel', CONTACT, 'Confirm'],
  });
  if (answer) await (answer.button === CONTACT ? page.nav.navigateRoot('/contact') : page.withdrawalfunc(answer.chosen));
}

/** Nothing is removed here: the request waits among the enquiries. */
export async function withdrawalfunc({ gv: { user }, db, messages, authdata, name }: MyaccountPage, reasons: Reason[]) {
  if (!user) return;
  const request = { uid: user.uid, title: `Member Withdrawal Request [${name}]`, content: withdrawalText(user, reasons) };
  try {
    const { outcome } = await db.add(enquiriesPath, { ...request, contact: user.contact ?? null, createdDate: serverTime() });
    // A sign-out would hold back a request that still waits on the device.
    if (outcome === 'queued') return tellIfQueued(messages, outcome);
  } catch (error) {
    return tellFailure(messages, 'The request was not sent.', error);
  }
  void messages.alert({
    header: 'Thank you',
    subHeader: "We're expecting to see you again soon.",
    message: 'The withdrawal process may take about \n5 business days to check the pending payment.',
    buttons: ['Confirm'],
  });
  await pause(SIGN_OUT_AFTER_MS);
  await authdata.signout();
}

function withdrawalText({ shopkey, shopname, shopowner, shoplist }: SessionUser, ticked: Reason[]) {
  const reasons = (Object.keys(REASONS) as Reason[]).filter(reason => ticked.includes(reason));
  const lines = [
    shopkey && shopname && `shopname: ${shopname}\n`,
    shopkey && shopowner && `shopowner: ${shopowner}\n`,
    shoplist?.length && `shoplist: ${shoplist.length}\n`,
    reasons.length && 'Reason\n',
    ...reasons.map(reason => `- ${REASONS[reason]}${reason === 'noreason' ? '' : '\n'}`),
  ];
  return lines.filter(Boolean).join('');
}
