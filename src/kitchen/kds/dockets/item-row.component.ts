import { ChangeDetectionStrategy, Component, computed, input, output } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { LineState } from '#records';
import { PictureDirective } from '#ui';
import { LiveClassDirective, LiveTextDirective } from '#ui/clock';
import { DocketView } from './docket-view';
import type { KdsLine } from './kds-docket';
import { LineOptionsComponent } from './line-options.component';
import { namesOf, rowPlace } from './wording';

/** One open line in item control. */
@Component({
  selector: 'app-kds-item',
  imports: [IonIcon, LineOptionsComponent, LiveClassDirective, LiveTextDirective, PictureDirective],
  templateUrl: './item-row.component.html',
  styleUrl: './item-row.component.scss',
  host: { class: 'sv-paper', '[class.preparing]': 'isPreparing()', '[class.covered]': 'isPreparing() && options().fullCoveredColor' },
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class ItemRowComponent extends DocketView {
  readonly line = input.required<KdsLine>();
  readonly tapped = output();
  readonly duplicatesTapped = output();
  readonly printed = output();
  readonly done = output();

  readonly place = computed(() => rowPlace(this.docket()));
  readonly names = computed(() => namesOf(this.line(), true, this.options().showOrgName));
  readonly isPreparing = computed(() => this.line().state === LineState.preparing);
}
