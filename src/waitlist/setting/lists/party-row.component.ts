/*
 * Prepares the texts for one party's row and passes the staff's choice up through control without
 * changing the entry itself. Most texts are computed signals, worked out again only when the entry
 * or a setting changes. The elapsed wait is a function of the time instead, because it grows while
 * no input changes.
 */
import { ChangeDetectionStrategy, Component, computed, input, model, output } from '@angular/core';
import { type Stamp, toDate } from '#records';
import { isInLine } from '#records/waitlist';
import { LiveTextDirective } from '#ui/clock';
import { UiModule } from '#ui/controls';
import { dateText } from '#ui/date-text';
import type { ControlTarget } from '../../cnc/cnc.page';
import { TwoDigitsPipe } from '../../words';
import { actualWait, elapsedWait, formatAMPM, formatContact, type ListedEntry, peopleOf } from './rows';

@Component({
  selector: 'app-party-row',
  imports: [UiModule, LiveTextDirective, TwoDigitsPipe],
  changeDetection: ChangeDetectionStrategy.OnPush,
  host: { '[class.called]': 'entry().status === "call"' },
  templateUrl: './party-row.component.html',
  styleUrl: './party-row.component.scss',
})
export class PartyRowComponent {
  readonly entry = input.required<ListedEntry>();
  readonly customertype = input.required<string>();
  readonly canCall = input(false);
  readonly developer = input(false);
  readonly contactFormatting = model(false);
  readonly control = output<ControlTarget>();

  protected readonly waits = computed(() => isInLine(this.entry()));
  protected readonly people = computed(() => peopleOf(this.entry(), this.customertype()));
  protected readonly registered = computed(() => this.time(this.entry().createdate));
  protected readonly elapsed = (now: Date) => elapsedWait(this.entry(), now);

  /**
   * A party without a contact gives an empty text, so formatContact is never handed undefined.
   */
  protected readonly contact = computed(() => {
    const { contact = '' } = this.entry();
    return this.contactFormatting() ? formatContact(contact) : contact;
  });

  /**
   * Only a seated party uses confirmdate; any other status looks at canceldate, so without that
   * date there is no end to show. Registered at 18:00 and seated at 19:05, a party has waited
   * "01:05".
   */
  protected readonly ended = computed(() => {
    const entry = this.entry();
    const end = entry.status === 'confirm' ? entry.confirmdate : entry.canceldate;
    return end && { time: this.time(end), waited: actualWait(entry, toDate(end)) };
  });

  /**
   * Once a party has been called, the time of its latest call takes the place of the word "Call";
   * without a calldate the word stays.
   */
  protected readonly callLabel = computed(() => {
    const { status, calldate } = this.entry();
    return status === 'call' && calldate ? dateText(toDate(calldate), 'a hh:mm') : 'Call';
  });

  private time(stamp: Stamp) {
    // Only a developer's row passes today's date on, so only there does a time from another day
    // show its date.
    return formatAMPM(toDate(stamp), this.developer() ? new Date() : undefined);
  }
}
