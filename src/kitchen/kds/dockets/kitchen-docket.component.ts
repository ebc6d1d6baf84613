import { ChangeDetectionStrategy, Component, computed, input, output } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { hasMoneyBack, isPaid, LineState, OrderState } from '#records';
import { PictureDirective } from '#ui';
import { LiveClassDirective, LiveTextDirective } from '#ui/clock';
import { DocketView } from './docket-view';
import { isInChip, type KdsLine } from './kds-docket';
import { LineOptionsComponent } from './line-options.component';
import { cardPlace, cookedOptions, namesOf } from './wording';

const stateClasses: Partial<Record<LineState, string>> = {
  [LineState.preparing]: 'preparing',
  [LineState.ready]: 'ready',
  [LineState.served]: 'served',
};

/** One order at a station. A tap on its header finishes it there. */
@Component({
  selector: 'app-kds-docket',
  imports: [IonIcon, LineOptionsComponent, LiveClassDirective, LiveTextDirective, PictureDirective],
  templateUrl: './kitchen-docket.component.html',
  styleUrl: './kitchen-docket.component.scss',
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class KitchenDocketComponent extends DocketView {
  readonly selectedcat = input('all');
  /** The shop has a printer for dockets. */
  readonly printStatus = input(false);
  readonly headerTapped = output();
  /** With the line's position in the order. */
  readonly lineTapped = output<number>();
  readonly printed = output();

  readonly place = computed(() => cardPlace(this.docket()));
  readonly canPrint = computed(() => this.printStatus() && !!this.options().printbutton);
  readonly pax = computed(() => (this.options().showpax ? this.docket().orderinfo.pax : null));
  readonly paidNote = computed(() => {
    const { orderinfo } = this.docket();
    return this.options().showpaid && isPaid(this.docket()) && !hasMoneyBack(orderinfo) ? orderinfo.paid?.toUpperCase() : '';
  });

  readonly remarks = computed(() => {
    const { detail, cancelItemCount, nextstate } = this.docket();
    const cancelled = detail.state === OrderState.cancelled ? 'Order Cancelled' : cancelItemCount && `Cancelled (${cancelItemCount})`;
    return [cancelled, nextstate === false && 'Restored'].filter(Boolean);
  });

  readonly rows = computed(() => {
    const { categoryordering, categorylabel, kitchenName, showOrgName, menuTap } = this.options();
    const inChip = this.docket().lines.filter(({ category }) => isInChip(category, this.selectedcat()));
    const lines = categoryordering ? inChip.sort((a, b) => categoryPlace(a) - categoryPlace(b)) : inChip;
    return lines.map((line, at) => ({
      line,
      ...namesOf(line, kitchenName, showOrgName),
      hasOptions: cookedOptions(line).length > 0,
      divider: categoryordering && categorylabel && line.category !== lines[at - 1]?.category ? line.category : '',
      style: line.canceled ? 'canceled' : (menuTap && stateClasses[line.state]) || '',
      cancelreason: line.canceled && line.canceled !== 'cancelorder' ? line.cancelreason : '',
    }));
  });
}

const categoryPlace = ({ categoryindex }: KdsLine) => categoryindex ?? Number.MAX_SAFE_INTEGER;
