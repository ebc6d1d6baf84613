import { ChangeDetectionStrategy, Component, computed } from '@angular/core';
import { toDate } from '#records';
import { useIcons } from '#ui';
import { UiModule } from '#ui/controls';
import { ActionBarComponent } from './action-bar.component';
import { CardPart } from './card-part';
import { headOf, menuButton, selectionOf, showsDriver, stateLook } from './card-rules';
import { DeveloperBlockComponent } from './developer-block.component';
import { DocketLinesComponent } from './docket-lines.component';
import { DocketTotalComponent } from './docket-total.component';
import { cardIcons } from './icons';
import { NoteFieldComponent } from './note-field.component';

useIcons(cardIcons);

/** One order on the board. */
@Component({
  selector: 'app-docket-card',
  imports: [UiModule, ActionBarComponent, DeveloperBlockComponent, DocketLinesComponent, DocketTotalComponent, NoteFieldComponent],
  changeDetection: ChangeDetectionStrategy.OnPush,
  templateUrl: './docket-card.component.html',
  styleUrl: './docket-card.component.scss',
})
export class DocketCardComponent extends CardPart {
  protected readonly look = computed(() => stateLook(this.docket()));
  protected readonly head = computed(() => headOf(this.docket(), this.setting()));
  protected readonly placed = computed(() => toDate(this.docket().orderinfo.orderdate));
  protected readonly selection = computed(() => selectionOf(this.docket(), this.setting()));
  protected readonly menuButton = computed(() => menuButton(this.docket(), this.setting()));
  protected readonly showsDriver = computed(() => showsDriver(this.docket()));
}
