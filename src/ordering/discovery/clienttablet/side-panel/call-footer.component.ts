import { Component, computed, Input } from '@angular/core';
import { UiModule } from '#ui/controls';
import { stages } from '../../tableorder/progress';
import type { StaffCalls } from '../calls';
import type { Cart } from '../cart';
import type { GuestTable } from '../guest-table';
import type { TableOrders } from '../table-orders';
import { TableTotalComponent } from './table-total.component';

/** Below the orders and their summary: progress or total, the table's service time, and the calls for staff. */
@Component({
  selector: 'app-call-footer',
  imports: [UiModule, TableTotalComponent],
  templateUrl: './call-footer.component.html',
  styleUrl: './call-footer.component.scss',
})
export class CallFooterComponent {
  @Input({ required: true }) table!: GuestTable;
  @Input({ required: true }) cart!: Cart;
  @Input({ required: true }) orders!: TableOrders;
  @Input({ required: true }) calls!: StaffCalls;

  protected readonly progress = computed(() => {
    const orders = this.orders.data();
    return stages.map(stage => ({ ...stage, count: orders.filter(({ detail }) => detail.state === stage.state).length }));
  });
}
