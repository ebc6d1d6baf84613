import { Pipe, type PipeTransform } from '@angular/core';

/** A text of more than `length` characters keeps that many at each end. */
@Pipe({ name: 'truncate' })
export class TruncatePipe implements PipeTransform {
  transform(text: string, length: number): string {
    // Two ends that overlap would make the text longer, and say part of it twice.
    return text.length > 2 * length ? `${text.slice(0, length)}...${text.slice(-length)}` : text;
  }
}
