/*
 * Lets templates format amounts with the same `dollars` function that the code uses.
 */
import { Pipe, type PipeTransform } from '@angular/core';
import { dollars } from '../rules/summary';

@Pipe({ name: 'dollars' })
export class DollarsPipe implements PipeTransform {
  readonly transform = dollars;
}
