import { afterRenderEffect, Directive, ElementRef, input } from '@angular/core';

/** How many px of the bar stay free before the chosen button. */
const LEAD = 10;

/** A button of a bar that scrolls sideways. When it is chosen, it is marked and the bar brings it to its start. */
@Directive({ selector: 'button[appChosen]', host: { '[class.on]': 'appChosen()', '[attr.aria-current]': 'appChosen() || null' } })
export class ChosenDirective {
  readonly appChosen = input.required<boolean>();

  constructor({ nativeElement: button }: ElementRef<HTMLElement>) {
    afterRenderEffect(() => {
      if (!this.appChosen()) return;
      const left = button.previousElementSibling ? button.offsetLeft - LEAD : 0;
      button.parentElement?.scrollTo({ left, behavior: 'smooth' });
    });
  }
}
