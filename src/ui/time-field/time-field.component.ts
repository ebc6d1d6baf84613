import { ChangeDetectionStrategy, Component, DestroyRef, inject, input, output } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { Held } from '#platform';
import { twoDigits } from '#records';
import { askOnce, Messages } from '..';

const ALL_HOURS = Array.from({ length: 24 }, (_, hour) => hour);

/** A time of the 24-hour clock, "17:30", chosen on wheels: `<app-time-field placeholder="Start" [value]="start" (picked)="…" />`. */
@Component({
  selector: 'app-time-field',
  imports: [IonButton],
  changeDetection: ChangeDetectionStrategy.OnPush,
  template: `
    <ion-button
      class="sv-num"
      size="small"
      expand="block"
      [color]="value() ? 'light' : 'medium'"
      [fill]="value() ? 'solid' : 'outline'"
      [disabled]="disabled()"
      (click)="pick()"
    >
      {{ value() || placeholder() }}
    </ion-button>
  `,
})
export class TimeFieldComponent {
  readonly value = input<string | null>();
  /** Also the heading of the wheels. */
  readonly placeholder = input.required<string>();
  readonly hours = input<readonly number[]>(ALL_HOURS);
  readonly minutes = input<readonly number[]>([0, 15, 30, 45]);
  readonly disabled = input(false);
  readonly picked = output<string>();

  private readonly messages = inject(Messages);
  private readonly held = new Held(inject(DestroyRef));

  async pick() {
    const [hour, minute] = this.value()?.split(':') ?? [];
    const wheel = (label: string, values: readonly number[], selected?: string) => ({
      label,
      options: values.map(twoDigits).map(text => ({ text, value: text })),
      selected,
    });
    const columns = [{ ...wheel('Hour', this.hours(), hour), suffix: ':' }, wheel('Minute', this.minutes(), minute)];
    const chosen = await askOnce(this.held, 'wheels', () => this.messages.pick({ header: this.placeholder(), cancel: 'Cancel', columns }));
    if (chosen) this.picked.emit(chosen.map(({ value }) => value).join(':'));
  }
}
