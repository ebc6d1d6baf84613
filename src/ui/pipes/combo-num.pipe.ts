import { Pipe, type PipeTransform } from '@angular/core';
import { comboNumber } from '#records';

/** On an option that is a line of its own: `lines | ComboNum: line.sepKey`. */
@Pipe({ name: 'ComboNum' })
export class ComboNumPipe implements PipeTransform {
  readonly transform = comboNumber;
}
