import { Component, input } from '@angular/core';
import { type OrderLine, placeLabel } from '#records';
import { UiModule } from '#ui/controls';
import type { PayatshopPage } from '../payatshop.page';
import { BillLineComponent, type Lead } from './bill-line.component';
import * as controls from './controls';
import { StatePipe } from './pipes';
import { marksOf, orderNumbers } from './wording';

/** The lines of the selected sub-bill, under the place and the numbers of its orders. */
@Component({
  selector: 'app-bill-docket',
  imports: [UiModule, BillLineComponent, StatePipe],
  templateUrl: './bill-docket.component.html',
  styleUrl: './bill-docket.component.scss',
  host: { class: 'sv-docket state0' },
})
export class BillDocketComponent {
  readonly page = input.required<PayatshopPage>();
  protected readonly controls = controls;
  protected fullorderno = false;

  protected get place() {
    return placeLabel(this.page().docket, { noType: 'Dine-in' });
  }

  protected get numbers() {
    return orderNumbers(this.page().docket, this.page().preorderno, this.fullorderno);
  }

  protected get lead(): Lead {
    const page = this.page();
    if (controls.canMark(page) && !page.bill.separated) return 'box';
    return controls.canMoveBack(page) ? 'back' : 'number';
  }

  protected get marks() {
    return marksOf(this.page().bill, this.page().exemptions);
  }

  protected markFor(line: OrderLine, mark: string, exempt: string[]) {
    return exempt.includes(line.category ?? '') ? '' : mark;
  }
}
