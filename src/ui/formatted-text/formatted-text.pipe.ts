import { inject, Pipe, type PipeTransform } from '@angular/core';
import { DomSanitizer, type SafeHtml } from '@angular/platform-browser';
import { harmlessHtml } from './harmless-html';

/** `<div class="sv-formatted" [innerHTML]="notice | formattedText">`. The framework's own sanitiser would drop every style. */
@Pipe({ name: 'formattedText' })
export class FormattedTextPipe implements PipeTransform {
  private readonly sanitizer = inject(DomSanitizer);

  transform(html: string | null | undefined): SafeHtml {
    return this.sanitizer.bypassSecurityTrustHtml(harmlessHtml(html ?? ''));
  }
}
