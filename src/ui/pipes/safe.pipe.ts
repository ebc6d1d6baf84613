import { Pipe, type PipeTransform } from '@angular/core';
import { DomSanitizer, type SafeValue } from '@angular/platform-browser';

/** An address is trusted only when it leads to the web: a "javascript:" address in a frame would run as the app. */
const webAddress = (address: string) => (/^\s*(https?:)?\/\//i.test(address) ? address : 'about:blank');

/** Lets a value past the sanitiser. Formatted text that people wrote goes through `FormattedTextPipe` instead. */
@Pipe({ name: 'safe' })
export class SafePipe implements PipeTransform {
  constructor(private readonly sanitizer: DomSanitizer) {}

  transform(value: string | null | undefined, context?: string): SafeValue {
    const text = value ?? '';
    switch (context) {
      case 'style':
        return this.sanitizer.bypassSecurityTrustStyle(text);
      case 'script':
        return this.sanitizer.bypassSecurityTrustScript(text);
      case 'url':
        return this.sanitizer.bypassSecurityTrustUrl(webAddress(text));
      case 'resourceUrl':
        return this.sanitizer.bypassSecurityTrustResourceUrl(webAddress(text));
      default:
        return this.sanitizer.bypassSecurityTrustHtml(text);
    }
  }
}
