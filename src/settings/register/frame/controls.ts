import { ChangeDetectionStrategy, Component, input } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { SearchedDirective } from './searched.directive';

/** A row's button that is only an icon: `<button appTool="settings-outline" aria-label="Set printer">`. */
@Component({
  selector: 'button[appTool]',
  imports: [IonIcon],
  changeDetection: ChangeDetectionStrategy.OnPush,
  template: `<ion-icon aria-hidden="true" [name]="appTool()" />`,
  styleUrl: './tool.scss',
})
export class ToolComponent {
  readonly appTool = input.required<string>();
}

/**
 * A row's button that shows the present choice, and stands out while it is `set`: `<button appChip [set]="…">Server</button>`.
 * As a `span` it is an entry with a button of its own.
 */
@Component({
  selector: 'button[appChip], span[appChip]',
  changeDetection: ChangeDetectionStrategy.OnPush,
  host: { '[class.set]': 'set()' },
  template: `<ng-content />`,
  styleUrl: './chip.scss',
})
export class ChipComponent {
  readonly set = input<boolean, unknown>(false, { transform: Boolean });
}

/** The heading of the rows that follow it within a section: "Table POS", "Dev below". */
@Component({
  selector: 'app-subheading',
  imports: [SearchedDirective],
  changeDetection: ChangeDetectionStrategy.OnPush,
  template: `<h3 [appSearched]="text()"></h3>
    <ng-content />`,
  styleUrl: './subheading.scss',
})
export class SubheadingComponent {
  readonly text = input.required<string>();
}
