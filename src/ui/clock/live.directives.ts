import { Directive, type DoCheck, ElementRef, inject, Input } from '@angular/core';
import { onEveryTick } from './ticker';

/** What to show at a moment. */
export type AtTime = (now: Date) => string | null | undefined;

/** Keeps one thing of its element up to the clock, past Angular, and touches the element only when that thing has changed. */
@Directive()
abstract class LiveValue implements DoCheck {
  protected readonly element = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  private shown = '';

  constructor() {
    onEveryTick(now => this.refresh(now));
  }

  /** The data behind the value may have changed, which should not wait for the next tick. */
  ngDoCheck() {
    this.refresh(new Date());
  }

  protected abstract valueAt(now: Date): ReturnType<AtTime>;
  protected abstract show(value: string, before: string): void;

  private refresh(now: Date) {
    const value = this.valueAt(now) ?? '';
    if (value !== this.shown) this.show(value, this.shown);
    this.shown = value;
  }
}

@Directive()
export abstract class LiveText extends LiveValue {
  protected show(text: string) {
    this.element.textContent = text;
  }
}

/** `<span [appLiveText]="waited"></span>`: the whole text of an element, for a countdown or an elapsed time. */
@Directive({ selector: '[appLiveText]' })
export class LiveTextDirective extends LiveText {
  @Input({ required: true }) appLiveText?: AtTime;

  protected valueAt(now: Date) {
    return this.appLiveText?.(now);
  }
}

/** `<article [appLiveClass]="ageColour">`: style classes that come and go with time, beside the element's others. */
@Directive({ selector: '[appLiveClass]' })
export class LiveClassDirective extends LiveValue {
  @Input({ required: true }) appLiveClass?: AtTime;

  protected valueAt(now: Date) {
    return this.appLiveClass?.(now);
  }

  protected show(classes: string, before: string) {
    this.element.classList.remove(...namesIn(before));
    this.element.classList.add(...namesIn(classes));
  }
}

const namesIn = (classes: string) => classes.split(' ').filter(Boolean);
