import { type StorageKey } from '#platform';
import { isPlatformStaff, shopClock, type SurchargeChange, toDate } from '#records';
import { type FormField, rich } from '#ui';
import { dateText } from '#ui/date-text';
import { BoardPart } from '../board-part';

/** The rate that this device has switched off last. */
const SAVED_RATE: StorageKey<number> = { name: 'saved_surcharge' };

const HISTORY_LENGTH = 10;

const NUMBERS_ONLY = 'Please insert number only.';

const PERCENT: FormField = { type: 'number', min: 0, max: 100 };

/** In the order of the stored week. */
const WEEKDAYS = ['Sun', 'Mon', 'Tue', 'Wed', 'Thu', 'Fri', 'Sat'];

const MONTHS = ['Jan', 'Feb', 'Mar', 'Apr', 'May', 'June', 'July', 'Aug', 'Sep', 'Oct', 'Nov', 'Dec'];

const wholePercent = (typed: number) => Math.trunc(Math.min(Math.max(typed, 0), 100));

function historyBlock({ date, value, direct, name, uid }: SurchargeChange, position: number) {
  const time = toDate(date);
  const when = time && dateText(time, `H:m:s, EEE d '${MONTHS[time.getMonth()]}' y`);
  const lines = [`${position + 1}]   ${when ?? ''}`, `Surcharge: ${value} ${direct ? '(Toggle)' : ''}`, name, rich`<small>${uid}</small>`];
  return rich`${[...lines, '-'.repeat(25)].map(line => rich`<br>${line}`)}`;
}

/** The shop's surcharge: its rate now, and by day of the week. */
export class Surcharges extends BoardPart {
  surcharge(toggle = false) {
    return toggle ? this.toggleRate() : this.askForRate();
  }

  private get history() {
    const stored = this.shop.shopdata?.surchargeHistory;
    return Array.isArray(stored) ? stored : [];
  }

  getSurchargeHistory(value: number, direct = false): SurchargeChange[] {
    const { uid, name } = this.gv.user ?? {};
    const change = { uid: uid ?? '', name: name ?? '', date: new Date(), value: value >= 0 ? value : null, direct };
    return [change, ...this.history].slice(0, HISTORY_LENGTH);
  }

  private async toggleRate() {
    if (this.shop.surchargerate) {
      this.storage.save(SAVED_RATE, this.shop.surchargerate);
      return this.apply(0, true);
    }
    const saved = await this.storage.get(SAVED_RATE);
    return saved ? this.apply(saved, true) : this.askForRate();
  }

  private async askForRate() {
    const history = isPlatformStaff(this.gv.user) ? this.history : undefined;
    if (history?.length === 0) this.screen.presentToast('No surcharge history');
    const answer = await this.screen.ask('surcharge', () =>
      this.messages.form({
        header: 'Set surcharge for today.',
        subHeader: 'Type surcharge rate as percent.',
        message: rich`Set 0 to disable, any number for enable.${history?.length ? rich`<br>(dev below)${history.map(historyBlock)}` : ''}`,
        fields: { val: { ...PERCENT, placeholder: 'Only number', value: this.shop.surchargerate || '' } },
        buttons: ['Cancel', 'Set by Day', 'Confirm'],
      }),
    );
    if (answer?.button === 'Set by Day') await this.autoSurchargeByDay();
    if (answer?.button !== 'Confirm' || !answer.values.val) return;
    const typed = Number(answer.values.val);
    if (Number.isNaN(typed)) this.screen.presentToast(NUMBERS_ONLY);
    else await this.apply(typed, false);
  }

  private async apply(typed: number, direct: boolean) {
    const surcharge = wholePercent(typed);
    if (!(await this.shop.change({ surcharge, surchargeHistory: this.getSurchargeHistory(typed, direct) }, 'The surcharge'))) return;
    this.screen.presentToast(direct && !surcharge ? 'Surcharge off' : `${surcharge}% surcharge rate has been applied.`);
  }

  async autoSurchargeByDay() {
    const field = (weekday: number): [string, FormField] => [
      WEEKDAYS[weekday].toLowerCase(),
      { ...PERCENT, label: WEEKDAYS[weekday], placeholder: WEEKDAYS[weekday], value: this.shop.shopdata?.surchargeByDay?.[weekday] || '' },
    ];
    const answer = await this.screen.ask('surcharge', () =>
      this.messages.form({
        header: 'Set auto surcharge by day',
        cssClass: 'two-columns',
        message: 'It will be automatically apply on each day of the week.',
        fields: Object.fromEntries([1, 2, 3, 4, 5, 6, 0].map(field)),
        buttons: ['Cancel', 'Clear surcharge by day', 'Save'],
      }),
    );
    if (!answer) return undefined;
    if (answer.button !== 'Save') return this.shop.change({ surchargeByDay: null }, 'The surcharge');

    const typed = WEEKDAYS.map(day => Number(answer.values[day.toLowerCase()]));
    if (typed.some(Number.isNaN)) return void this.messages.alert({ message: NUMBERS_ONLY });
    const surchargeByDay = typed.map(rate => wholePercent(rate) || null);
    const today = shopClock(this.shop.shopdata ?? {}, new Date()).weekday;
    return this.shop.change({ surcharge: surchargeByDay[today] ?? 0, surchargeByDay }, 'The surcharge');
  }
}
