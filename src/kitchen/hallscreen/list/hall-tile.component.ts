import { ChangeDetectionStrategy, Component, input } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import type { Stamp } from '#records';
import { LiveTextDirective } from '#ui/clock';
import { elapsed } from '../../serving/elapsed';

/** Something that waits for the hall: a preparation, or a table's call. */
@Component({
  selector: 'button[appHallTile]',
  imports: [IonIcon, LiveTextDirective],
  template: `
    <span class="badge" [class]="color()"><ion-icon [name]="icon()" [class]="motion()" [attr.aria-label]="meaning()" /></span>
    <b>{{ place() }}</b>
    <small [appLiveText]="waited"></small>
    <ng-content />
  `,
  styleUrl: './hall-tile.component.scss',
  host: { class: 'sv-paper' },
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class HallTileComponent {
  readonly icon = input.required<string>();
  /** What the icon says, for those who do not see it. */
  readonly meaning = input.required<string>();
  readonly color = input<'danger' | 'primary' | ''>('');
  readonly motion = input<'blink' | 'bell' | ''>('');
  readonly place = input.required<string>();
  readonly since = input<Stamp | Date>();
  readonly waited = (now: Date) => elapsed(this.since(), now) || '-';
}
