import { inject } from '@angular/core';
import type { Held } from '#platform';
import { calcLastOrderTime, type Shop, ShopStatus } from '#records';
import { askOnce, Messages, tellFailure, tellIfQueued } from '#ui';
import { pickOpeningHours } from '#ui/time-wheels';
import type { EditedShop } from './edited-shop';
import { toggledStatus, typedLastOrder, weekOf, withRange } from './hours';

/** When the shop is open. */
export class HoursEditing {
  private readonly messages = inject(Messages);

  status?: ShopStatus;
  openhours = weekOf();
  strictopenhour = true;
  strictopenhourForTablet = false;
  lastorderTime = 0;
  lastorderHour = 0;
  lastorderMin = 0;

  constructor(
    private readonly shop: EditedShop,
    private readonly held: Held,
  ) {}

  show(shop: Shop) {
    this.status = shop.status;
    this.openhours = weekOf(shop.openhours);
    this.strictopenhour = !!(shop.strictopenhour ?? true);
    this.strictopenhourForTablet = shop.strictopenhourForTablet === true;
    this.showLastOrderTime(Number(shop.lastorderTime) || 0);
  }

  get fields() {
    const { openhours, strictopenhour, strictopenhourForTablet } = this;
    return { openhours, strictopenhour, strictopenhourForTablet } satisfies Shop;
  }

  get isTemporarilyClosed() {
    return this.status === ShopStatus.temporarilyClosed;
  }

  toggleTemporaryClosed() {
    this.status = toggledStatus(this.status);
  }

  async addhours(day: number) {
    const entry = this.openhours[day];
    const range = await askOnce(this.held, 'question', () => pickOpeningHours(this.messages, entry.day));
    if (range) entry.text = withRange(entry.text, range);
  }

  async openhourNote(day: number) {
    const entry = this.openhours[day];
    const field = { label: 'Open Note', placeholder: 'Note for open hour', value: entry.memo };
    const memo = await askOnce(this.held, 'question', () =>
      this.messages.prompt({ header: 'Edit note', message: '(dev)', field, ok: 'Confirm' }),
    );
    entry.memo = memo ?? entry.memo;
  }

  /** Stored at once; a new shop takes it along when it is saved. */
  async setLastOrderTime() {
    const { shop, messages } = this;
    const field = (label: string, value: number) => ({ label, placeholder: label, value: value || '' });
    const answer = await askOnce(this.held, 'question', () =>
      messages.form({
        header: 'Last Order Time',
        message: 'Set time till when able to order before closing',
        fields: { hours: field('Hour', this.lastorderHour), minutes: field('Min', this.lastorderMin) },
        buttons: ['Cancel', 'Confirm'],
      }),
    );
    if (!answer) return;
    const lastorderTime = typedLastOrder(answer.values.hours, answer.values.minutes);
    try {
      if (shop.stored) tellIfQueued(messages, await shop.update({ lastorderTime }));
      this.showLastOrderTime(lastorderTime);
    } catch (error) {
      tellFailure(messages, 'The last order time was not saved.', error);
    }
  }

  private showLastOrderTime(time: number) {
    this.lastorderTime = time;
    ({ hours: this.lastorderHour, minutes: this.lastorderMin } = calcLastOrderTime(time));
  }
}
