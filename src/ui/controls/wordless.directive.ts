import { type AfterViewInit, Directive, ElementRef, inject } from '@angular/core';

/** Beside a text or in a named button, an icon without a label of its own is nothing to read out. A spinner says that it is loading. */
@Directive({ selector: 'ion-icon, ion-spinner' })
export class WordlessDirective implements AfterViewInit {
  private readonly element = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;

  // Only now have the template's own labels arrived.
  ngAfterViewInit() {
    if (this.element.hasAttribute('aria-label') || this.element.hasAttribute('aria-hidden')) return;
    if (this.element.localName === 'ion-icon') this.element.setAttribute('aria-hidden', 'true');
    else this.element.setAttribute('aria-label', 'Loading');
  }
}
