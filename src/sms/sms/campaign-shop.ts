import { inject } from '@angular/core';
import { GlobalVarService } from '#app';
import { CloudFunctions, Database, type Doc } from '#platform';
import { type Shop, subscribersPath, withZone } from '#records';
import type { RecentVisits, SubscriberList } from '#records/campaign';
import type { SmsScreen } from './sms-screen';

const RETRY_MS = 5000;

/** The shop, and whom it can write to. */
export class CampaignShop {
  private readonly gv = inject(GlobalVarService);
  private readonly db = inject(Database);
  private readonly functions = inject(CloudFunctions);

  /** Empty until the session knows the shop. */
  shopkey = '';
  shopname = '';
  timeZone = '';
  totalSubscribers?: number;
  extractSubscriberData?: SubscriberList;
  private visits?: Promise<RecentVisits>;

  constructor(
    private readonly screen: SmsScreen,
    private readonly subscribersKnown: (subscribers: SubscriberList) => void,
  ) {}

  take({ id, data }: Doc<Shop>) {
    this.shopkey = id;
    this.shopname = this.gv.user?.shopname ?? data.name ?? '';
    this.timeZone = withZone(data).timeZoneId!;
  }

  /** Once for each opening, and again until it has worked. The visits come last: they take longest, and are needed latest. */
  async loadSubscribers() {
    const { shopkey } = this;
    const { held } = this.screen;
    try {
      const counting = this.db.count({ collection: subscribersPath(shopkey), where: [['subscribeStatus', '==', true]] });
      this.totalSubscribers = await held.latest('subscribers', counting);
      this.extractSubscriberData = await held.latest('subscribers', this.functions.call<SubscriberList>('smsSubscribers', { shopkey }));
      this.subscribersKnown(this.extractSubscriberData);
      this.recentVisits().catch(error => console.warn('The visits are asked for again when they are needed.', error));
    } catch (error) {
      console.warn('The subscribers did not load.', error);
      held.after('subscribers', RETRY_MS, () => void this.loadSubscribers());
    }
  }

  /** Read once, unless that fails. */
  recentVisits(): Promise<RecentVisits> {
    return (this.visits ??= this.functions.call<RecentVisits>('smsVisits', { shopkey: this.shopkey }).catch(error => {
      this.visits = undefined;
      throw error;
    }));
  }
}
