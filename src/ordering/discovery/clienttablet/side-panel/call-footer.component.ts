import { Component, computed, input } from '@angular/core';
import { UiModule } from '#ui/controls';
import { stages } from '../../tableorder/progress';
import { formatTimestampToString } from '../calls';
import type { ClienttabletPage } from '../clienttablet.page';
import { usesTableTimer } from '../start';

/** Below the orders and their summary: progress or total, the table's service time, and the calls for staff. */
@Component({
  selector: 'app-call-footer',
  imports: [UiModule],
  templateUrl: './call-footer.component.html',
  styleUrl: './call-footer.component.scss',
})
export class CallFooterComponent {
  readonly page = input.required<ClienttabletPage>();

  protected readonly progress = computed(() => {
    const orders = this.page().data();
    return stages.map(stage => ({ ...stage, count: orders.filter(({ detail }) => detail.state === stage.state).length }));
  });

  protected get serviceEnd() {
    const { tableTimer, shop } = this.page();
    return tableTimer?.timerout && usesTableTimer(shop()) ? formatTimestampToString(shop(), tableTimer.timerout) : undefined;
  }
}
