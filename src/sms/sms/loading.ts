import { keepWatching, keepWatchingDoc } from '#platform';
import { subscribersPath } from '#records';
import { campaignsPath, FIRST_SMS_SETTING, type SmsSetting, smsSettingPath, type SubscriberList } from '#records/campaign';
import { type Campaign, cardsOf, samplesFor } from './dashboard/cards';
import type { SmsPage } from './sms.page';

const RETRY_MS = 5000;

/** The cards and the totals, live. */
export function followDashboard(page: SmsPage) {
  const { db, held, shopkey } = page;
  const sampleSMS = samplesFor(page.shopname);
  let campaigns: Campaign[] | undefined;
  let setting: SmsSetting | undefined;
  const rebuild = () => {
    if (!campaigns || !setting) return;
    Object.assign(page, cardsOf(campaigns, setting, sampleSMS));
    [page.totalSent, page.expenseUntilNow] = [setting.totalSent ?? 0, setting.expenseUntilNow ?? 0];
  };

  held.open('campaigns', () =>
    keepWatching(
      db,
      { collection: campaignsPath(shopkey), where: [['show', '==', true]], orderBy: [['lastModifiedDate', 'desc']] },
      {
        next: ({ docs }) => {
          campaigns = docs.map(({ id, data }) => ({ ...data, id }));
          rebuild();
        },
      },
    ),
  );
  held.open('setting', () =>
    keepWatchingDoc(db, smsSettingPath(shopkey), {
      next: stored => {
        if (!stored) createSetting(page).catch(error => console.warn('The SMS settings were not created.', error));
        setting = stored ?? FIRST_SMS_SETTING;
        rebuild();
      },
      live: isLive => (page.isOutOfReach = !isLive),
    }),
  );
}

function createSetting({ db, shopkey }: SmsPage) {
  return db.transaction(async transaction => {
    if (!(await transaction.get(smsSettingPath(shopkey)))) transaction.set(smsSettingPath(shopkey), FIRST_SMS_SETTING);
  });
}

/** Once for each opening, and again until it has worked. The visits come last: they take longest, and are needed latest. */
export async function loadSubscribers(page: SmsPage) {
  const { db, functions, held, shopkey } = page;
  try {
    const counting = db.count({ collection: subscribersPath(shopkey), where: [['subscribeStatus', '==', true]] });
    page.totalSubscribers = await held.latest('subscribers', counting);
    page.extractSubscriberData = await held.latest('subscribers', functions.call<SubscriberList>('smsSubscribers', { shopkey }));
    page.draft?.takeSubscribers(page.extractSubscriberData);
    page.recentVisits().catch(error => console.warn('The visits are asked for again when they are needed.', error));
  } catch (error) {
    console.warn('The subscribers did not load.', error);
    held.after('subscribers', RETRY_MS, () => void loadSubscribers(page));
  }
}
