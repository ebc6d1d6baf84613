import { Component, Input, type OnInit } from '@angular/core';
import { checkmarkOutline, peopleOutline } from 'ionicons/icons';
import { Dialogs, type Inputs, useIcons } from '#ui';
import { UiModule } from '#ui/controls';

useIcons({ checkmarkOutline, peopleOutline });

const NUMBERS_A_PAGE = 10;
const MOST_GUESTS = 999;

/** Asks for the number of guests: a list in a popover, or with `isModal` a stepper. */
@Component({
  selector: 'app-pax-keypad',
  imports: [UiModule],
  templateUrl: './pax-keypad.component.html',
  styleUrl: './pax-keypad.component.scss',
})
export class PaxKeypadComponent implements OnInit {
  declare readonly opensWith: Inputs<PaxKeypadComponent, never, 'pax' | 'isModal'>;
  /** Always with the role "confirm"; 0 clears the count. */
  declare readonly closesWith: { pax: number };

  @Input() pax?: number | null;
  @Input() isModal = false;

  readonly lastPage = 7;
  readonly defaultSelect = NUMBERS_A_PAGE;
  page = 1;
  enterpeople = '';

  constructor(private readonly dialogs: Dialogs) {}

  ngOnInit() {
    this.pax = Number(this.pax) || null;
  }

  get numbers() {
    return this.Arr(this.defaultSelect).map(number => number + (this.page - 1) * this.defaultSelect);
  }

  get icon() {
    return this.pax ? (this.pax === 1 ? 'person' : 'people') : 'people-outline';
  }

  adjustNumberPeople(more: boolean) {
    this.pax = Math.min(Math.max((this.pax ?? 0) + (more ? 1 : -1), 1), MOST_GUESTS);
  }

  done() {
    this.confirm(this.pax);
  }

  confirm(count: number | string | null | undefined) {
    const pax = Number(count);
    if (Number.isInteger(pax) && pax >= 1 && pax <= MOST_GUESTS) void this.dialogs.close(this, { pax }, 'confirm');
  }

  /** Keeps of what is typed only a count from 1 to 999. */
  inputchange(field: { value?: string | number | null }) {
    this.enterpeople = field.value = String(field.value ?? '')
      .replace(/\D/g, '')
      .replace(/^0+/, '')
      .slice(0, 3);
  }

  clearPaxTable() {
    void this.dialogs.close(this, { pax: 0 }, 'confirm');
  }

  doPage(direction: 'next' | 'prev') {
    this.page = Math.min(Math.max(this.page + (direction === 'next' ? 1 : -1), 1), this.lastPage);
  }

  Arr(length: number) {
    return Array.from({ length }, (_, index) => index + 1);
  }
}
