import { afterNextRender, ChangeDetectionStrategy, Component, inject, Injector, input, output } from '@angular/core';
import { IonToggle } from '@ionic/angular/ion-toggle';
import type { Wording } from '#ui';
import { isOn, type Switched } from '#ui/editing';
import { SearchedDirective } from './searched.directive';

/**
 * One row of the hub: a label and a help text, which the search marks, and its controls. With `[on]` it ends in a switch.
 * Content stands before the switch; `slot="start"` before the label, `slot="help"` under the help text, `slot="below"` across the row.
 * A row with a `(click)` of its own is marked `tappable`.
 */
@Component({
  selector: 'app-setting',
  imports: [IonToggle, SearchedDirective],
  changeDetection: ChangeDetectionStrategy.OnPush,
  host: { role: 'group', '[attr.aria-label]': 'label()', '[class.unavailable]': 'disabled()', '[attr.inert]': 'disabled() ? "" : null' },
  styleUrl: './hub-setting.component.scss',
  template: `
    <div class="line">
      <ng-content select="[slot=start]" />
      <div class="words sv-wrap" (click)="tapWords($event)">
        @if (above()) {
          <div class="sv-help" [appSearched]="above()"></div>
        }
        <span [appSearched]="label()"></span>
        @if (mark()) {
          &ngsp;<small [appSearched]="mark()"></small>
        }
        @if (help()) {
          <div class="sv-help" [appSearched]="help()"></div>
        }
        @if (warning()) {
          <div class="sv-help warning" [appSearched]="warning()"></div>
        }
        <ng-content select="[slot=help]" />
      </div>
      <div class="controls">
        <ng-content />
        @if (on() !== undefined) {
          <ion-toggle [attr.aria-label]="label()" [checked]="on()" [disabled]="disabled() || locked()" (ionChange)="flip($event)" />
        }
      </div>
    </div>
    <div class="below"><ng-content select="[slot=below]" /></div>
  `,
})
export class HubSettingComponent {
  readonly label = input.required<string>();
  /** A small line above the label. */
  readonly above = input<string>();
  /** Whom it is for: "(admin/dev)". */
  readonly mark = input<string>();
  readonly help = input<Wording>();
  /** A red line under the help text. */
  readonly warning = input<string>();
  readonly on = input<boolean | undefined, unknown>(undefined, { transform: Boolean });
  readonly disabled = input<boolean, unknown>(false, { transform: Boolean });
  /** Only the switch cannot be moved. */
  readonly locked = input(false);
  /** What the person wants. The switch goes on showing `on`, so a change that is not made needs no undoing. */
  readonly switched = output<boolean>();

  private readonly injector = inject(Injector);

  /** The label of a switch works it too. */
  protected tapWords({ target }: Event) {
    if (this.on() !== undefined && !this.locked() && !(target as Element).closest('button')) this.switched.emit(!this.on());
  }

  protected flip(event: Switched) {
    const toggle = event.target;
    this.switched.emit(isOn(event));
    afterNextRender(() => (toggle.checked = this.on()), { injector: this.injector });
  }
}
