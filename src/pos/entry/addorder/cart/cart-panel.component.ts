import { afterRenderEffect, Component, type DoCheck, type ElementRef, input, signal, viewChild } from '@angular/core';
import { IonReorderGroup } from '@ionic/angular/ion-reorder-group';
import { IonTextarea } from '@ionic/angular/ion-textarea';
import type { OrderLine } from '#records';
import { UiModule } from '#ui/controls';
import type { AddorderPage } from '../addorder.page';
import { offersTimer } from '../destination';
import { CartLineComponent } from './cart-line.component';

/** The docket that is being written, with the buttons that place it. */
@Component({
  selector: 'app-cart-panel',
  imports: [UiModule, IonReorderGroup, CartLineComponent],
  templateUrl: './cart-panel.component.html',
  styleUrl: './cart-panel.component.scss',
})
export class CartPanelComponent implements DoCheck {
  readonly page = input.required<AddorderPage>();
  private readonly list = viewChild.required<ElementRef<HTMLElement>>('list');
  private readonly note = viewChild(IonTextarea);
  private readonly lastAdded = signal<OrderLine | undefined>(undefined);

  constructor() {
    afterRenderEffect(() => {
      const note = this.note();
      void note?.getInputElement().then(() => note.setFocus());
    });
    // On a long docket the line that was just added would be out of sight.
    afterRenderEffect(() => {
      const added = this.lastAdded();
      const at = this.page().lines.findLastIndex(line => line.menuname === added?.menuname);
      this.list().nativeElement.querySelectorAll('app-cart-line').item(at)?.scrollIntoView({ block: 'nearest' });
    });
  }

  ngDoCheck() {
    this.lastAdded.set(this.page().lastAddedItem);
  }

  protected get guestsIcon() {
    const { pax } = this.page();
    return pax ? (pax === 1 ? 'person' : 'people') : 'people-outline';
  }

  protected get offersTimer() {
    return offersTimer(this.page());
  }

  protected get isNumberedByServer() {
    return this.page().useshortno || !!this.page().gv.selectedtable?.autoshortno;
  }

  protected get offersCheckout() {
    return this.page().POSTYPE === 'prepay' || this.page().showdirectcheckout;
  }
}
