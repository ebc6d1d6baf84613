import { Component, ElementRef, EventEmitter, Input, type OnChanges, Output, type SimpleChanges, ViewChild } from '@angular/core';
import { IonItemOption } from '@ionic/angular/ion-item-option';
import { IonItemOptions } from '@ionic/angular/ion-item-options';
import { IonItemSliding } from '@ionic/angular/ion-item-sliding';
import { choiceCost, isMultipleChoice, type MenuItem, optionSetTitle, type OrderType } from '#records';
import { type MarkedChoice, type MarkedSet, optionRecords } from '#records/lines';
import { UiModule } from '#ui/controls';
import { MarksComponent } from '#ui/marks';
import type { ItemViewer } from '../viewer';
import { choicePriceText } from './choice-price';

/** The card of one option set. It shows the set's marks and reports taps; the page decides what they change. */
@Component({
  selector: 'app-option-set',
  imports: [UiModule, IonItemOption, IonItemOptions, IonItemSliding, MarksComponent],
  templateUrl: './option-set.component.html',
  styleUrl: './option-set.component.scss',
  host: { '[class.highlight_shadow]': 'missing' },
})
export class OptionSetComponent implements OnChanges {
  @Input({ required: true }) set!: MarkedSet;
  @Input({ required: true }) menu!: MenuItem;
  @Input({ required: true }) viewer!: ItemViewer;
  @Input() position = 0;
  @Input() type: OrderType = 'pickup';
  @Input() daytoday = 0;
  @Input() direct = false;
  /** "At max price" stands in the header, in place of a note above the choices. */
  @Input() terse = false;
  /** It needs a choice before the item can be added. */
  @Input() missing = false;

  @Output() readonly choose = new EventEmitter<MarkedChoice>();
  @Output() readonly tick = new EventEmitter<MarkedChoice>();
  @Output() readonly count = new EventEmitter<{ choice: MarkedChoice; more: boolean }>();
  @Output() readonly soldout = new EventEmitter<MarkedChoice>();

  @ViewChild('header') private header?: ElementRef<HTMLElement>;

  get title() {
    return optionSetTitle(this.set, this.position);
  }

  get several() {
    return !this.set.type && isMultipleChoice(this.set);
  }

  get chosenNames() {
    return optionRecords([this.set], this.type)[0].name;
  }

  get dailyCost() {
    return choiceCost(this.set, this.type);
  }

  ngOnChanges(changes: SimpleChanges) {
    if (changes['missing'] && this.missing) this.header?.nativeElement.scrollIntoView({ behavior: 'smooth', block: 'center' });
  }

  priceOf(choice: MarkedChoice) {
    return choicePriceText(this.menu, this.set, choice, this.type, this.direct);
  }

  tap(choice: MarkedChoice) {
    (this.several ? this.tick : this.choose).emit(choice);
    // The row that had the focus is folding away.
    if (this.set.hide) this.header?.nativeElement.focus({ preventScroll: true });
  }

  switchSoldout(row: IonItemSliding, choice: MarkedChoice) {
    this.soldout.emit(choice);
    void row.close();
  }
}
