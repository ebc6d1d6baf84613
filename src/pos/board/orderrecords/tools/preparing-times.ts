import { rich } from '#ui';
import { BoardPart } from '../board-part';

const LONGEST_MINUTES = 180;

const WORDS = { header: 'Preparing Time', message: 'Show preparing time to customers for online app order.' };

const ORDER_TYPES = [
  { value: 'dinein', label: 'Dine-in', inToast: 'Dinein' },
  { value: 'takeaway', label: 'Takeaway', inToast: 'Takeaway' },
  { value: 'delivery', label: 'Delivery', inToast: 'Delivery' },
] as const;

/** The preparing time that customers are shown in their carts. */
export class PreparingTimes extends BoardPart {
  private save(preparingTime: number | null) {
    return this.shop.change({ preparingTime }, 'The preparing time');
  }

  async quickPreparingTimeCustomer() {
    const buttons = [
      { text: 'OFF', role: 'destructive' as const, value: null },
      ...[10, 20, 30, 40, 50, 60].map(value => ({ text: `${value} min`, value })),
    ];
    const minutes = await this.screen.ask('preparing time', () => this.messages.sheet({ header: WORDS.header, buttons }));
    if (minutes === undefined || !(await this.save(minutes))) return;
    if (!minutes) return this.screen.presentToast('Preparing Time for Customer has been set OFF');
    const types = ORDER_TYPES.filter(({ value }) => this.shop.preparingTimeDisplay[value]).map(type => type.inToast);
    this.screen.presentToast(
      rich`Preparing Time for Customer has been set <b>${minutes} min</b> ${types.length ? 'for ' : ''}${types.join(' / ')}`,
    );
  }

  async setPreparingTimeCustomer() {
    const answer = await this.screen.ask('preparing time', () =>
      this.messages.form({
        ...WORDS,
        fields: { time: { placeholder: 'Preparing Time', value: this.shop.preparingTime || '', attributes: { inputmode: 'decimal' } } },
        buttons: ['Cancel', 'OrderType to visible', 'Confirm'],
      }),
    );
    if (!answer) return;
    if (answer.button === 'OrderType to visible') return this.displayPreparingTimeCustomer();
    const minutes = Number(answer.values.time) || 0;
    if (minutes >= 0 && minutes <= LONGEST_MINUTES) await this.save(minutes);
    else this.screen.presentToast('Please enter the appropriate preparation time.');
  }

  async displayPreparingTimeCustomer() {
    const shown = this.shop.preparingTimeDisplay;
    const options = ORDER_TYPES.map(({ value, label }) => ({ value, label, checked: !!shown[value], disabled: value === 'delivery' }));
    const ticked = await this.screen.ask('preparing time', () => this.messages.chooseMany({ ...WORDS, options, ok: 'Confirm' }));
    if (!ticked) return;
    const preparingTimeDisplay = { dinein: ticked.includes('dinein'), takeaway: ticked.includes('takeaway'), delivery: !!shown.delivery };
    await this.shop.change({ preparingTimeDisplay }, 'The choice of order types');
  }
}
