/*
 * Renders the cart from the part objects the page hands in. Their fields are plain values, not
 * signals, so the last added item is copied into a signal on each check, and a render effect then
 * scrolls to its row.
 */
import { afterRenderEffect, Component, type DoCheck, type ElementRef, inject, Input, signal, viewChild } from '@angular/core';
import { IonReorderGroup } from '@ionic/angular/ion-reorder-group';
import { IonTextarea } from '@ionic/angular/ion-textarea';
import { GlobalVarService } from '#app';
import type { OrderLine } from '#records';
import { UiModule } from '#ui/controls';
import type { Destination } from '../destination';
import type { EntryShop } from '../entry-shop';
import type { Placing } from '../placing';
import type { Cart } from './cart';
import { CartLineComponent } from './cart-line.component';
import type { CartEditing } from './editing';

/** The docket that is being written, with the buttons that place it. */
@Component({
  selector: 'app-cart-panel',
  imports: [UiModule, IonReorderGroup, CartLineComponent],
  templateUrl: './cart-panel.component.html',
  styleUrl: './cart-panel.component.scss',
})
export class CartPanelComponent implements DoCheck {
  private readonly gv = inject(GlobalVarService);
  @Input({ required: true }) shop!: EntryShop;
  @Input({ required: true }) destination!: Destination;
  @Input({ required: true }) cart!: Cart;
  @Input({ required: true }) editing!: CartEditing;
  @Input({ required: true }) placing!: Placing;
  private readonly list = viewChild.required<ElementRef<HTMLElement>>('list');
  private readonly note = viewChild(IonTextarea);
  private readonly lastAdded = signal<OrderLine | undefined>(undefined);

  constructor() {
    afterRenderEffect(() => {
      // The field is undefined while it is not rendered, and the effect runs again when it
      // appears. Its inner input element may come later, so the focus waits for it.
      const note = this.note();
      void note?.getInputElement().then(() => note.setFocus());
    });
    // On a long docket the line that was just added would be out of sight.
    afterRenderEffect(() => {
      const added = this.lastAdded();
      // Takes the last line of that name, and relies on the rows standing in the order of the
      // lines. Without a match the index is -1, no row is found and nothing scrolls.
      const at = this.cart.lines.findLastIndex(line => line.menuname === added?.menuname);
      this.list().nativeElement.querySelectorAll('app-cart-line').item(at)?.scrollIntoView({ block: 'nearest' });
    });
  }

  ngDoCheck() {
    // Adding makes a new object even for the same item, so a repeated addition scrolls too.
    this.lastAdded.set(this.cart.lastAddedItem);
  }

  protected get guestsIcon() {
    const { pax } = this.destination;
    // No guests give the outline, one gives the single figure, two or more the group.
    return pax ? (pax === 1 ? 'person' : 'people') : 'people-outline';
  }

  protected get isNumberedByServer() {
    // Either the shop's setting or that of the selected table is enough.
    return this.shop.useshortno || !!this.gv.selectedtable?.autoshortno;
  }

  protected get offersCheckout() {
    return this.shop.POSTYPE === 'prepay' || this.shop.showdirectcheckout;
  }
}
