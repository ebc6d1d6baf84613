import { ChangeDetectionStrategy, Component, input, output } from '@angular/core';
import { useIcons } from '#ui';
import { UiModule } from '#ui/controls';
import * as adminIcons from '../icons';

useIcons(adminIcons);

/** What stands below a list that comes by pages, or in its place. */
@Component({
  selector: 'app-list-foot',
  imports: [UiModule],
  changeDetection: ChangeDetectionStrategy.OnPush,
  template: `
    @if (failed()) {
      <app-empty failed heading="The list did not load" (retry)="more.emit()" />
    } @else if (isEmpty() && loading()) {
      <div class="sv-empty"><ion-spinner name="crescent" aria-label="Loading" /></div>
    } @else if (isEmpty()) {
      <app-empty [heading]="hint() || none()" [icon]="hint() ? 'search' : 'alert-circle-outline'" />
    } @else if (offersMore()) {
      <ion-button expand="block" color="dark" fill="outline" [disabled]="loading()" (click)="more.emit()">Load More</ion-button>
    }
  `,
  styles: ':host { display: block; margin-top: var(--sv-12) }',
})
export class ListFootComponent {
  readonly isEmpty = input.required<boolean>();
  readonly loading = input.required<boolean>();
  readonly failed = input.required<boolean>();
  readonly offersMore = input.required<boolean>();
  /** Said when nothing was found. */
  readonly none = input.required<string>();
  /** Said instead while nothing has been asked for. */
  readonly hint = input('');
  readonly more = output();
}
