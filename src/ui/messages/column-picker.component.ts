/*
 * Shows one wheel per column and closes the modal with the positions chosen, not with the values
 * behind them. `picker` and `modal` must be set before `ngOnInit`, which fills `chosen` with the
 * starting positions; `turn` then keeps it current until the confirming button hands that array to
 * the modal. Cancelling passes `undefined` instead.
 */
import { Component, type OnInit } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonPicker } from '@ionic/angular/ion-picker';
import { IonPickerColumn } from '@ionic/angular/ion-picker-column';
import { IonPickerColumnOption } from '@ionic/angular/ion-picker-column-option';
import type { PickerView } from './views';

/** Wheels side by side. Closes with the position chosen in each of them. */
@Component({
  selector: 'app-column-picker',
  imports: [IonButton, IonPicker, IonPickerColumn, IonPickerColumnOption],
  template: `
    @if (picker.header) {
      <h2>{{ picker.header }}</h2>
    }
    <ion-picker>
      @for (column of picker.columns; track column; let at = $index) {
        <ion-picker-column color="dark" [attr.aria-label]="column.label" [value]="chosen[at]" (ionChange)="turn(at, $event.detail.value)">
          @for (option of column.options; track $index) {
            <ion-picker-column-option color="dark" [value]="$index">{{ option.text }}</ion-picker-column-option>
          }
          @if (column.suffix) {
            <span slot="suffix">{{ column.suffix }}</span>
          }
        </ion-picker-column>
      }
    </ion-picker>
    <div class="sv-bar">
      @if (picker.cancel) {
        <ion-button size="large" color="light" (click)="modal.dismiss(undefined, 'cancel')">{{ picker.cancel }}</ion-button>
      }
      <ion-button size="large" color="danger" (click)="modal.dismiss(chosen)">{{ picker.ok }}</ion-button>
    </div>
  `,
  styles: `
    :host {
      background: var(--sv-surface);
    }
    h2 {
      padding: var(--sv-24) var(--sv-24) 0;
      font-size: var(--sv-xl);
      font-weight: 750;
    }
    ion-picker {
      margin-block: var(--sv-8);
    }
  `,
})
export class ColumnPickerComponent implements OnInit {
  picker!: PickerView;
  modal!: HTMLIonModalElement;
  chosen: number[] = [];

  ngOnInit() {
    // With the values 10, 20 and 30, a selected 20 starts at position 1. A value that is not found
    // gives -1, which is raised to 0, so the wheel starts at its first option.
    this.chosen = this.picker.columns.map(({ options, selected }) =>
      Math.max(
        0,
        options.findIndex(({ value }) => value === selected),
      ),
    );
  }

  turn(column: number, position?: string | number) {
    // The option's value is its index, so "2" becomes 2, and a change without a value counts as
    // position 0.
    this.chosen[column] = Number(position ?? 0);
  }
}
