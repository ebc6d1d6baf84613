import { ApplicationRef, createComponent, type Injector, type Type } from '@angular/core';
import type { Release } from '../held';

/** Shows a local stand-in inside an element, as a vendor's script would draw itself there. */
export function draw(injector: Injector, component: Type<unknown>, selector: string, inputs: Record<string, unknown>): Release {
  // A screen that is on its way out may still hold an element of the same name.
  const parent = [...document.querySelectorAll(selector)].at(-1);
  if (!parent) throw new Error(`There is no element "${selector}".`);

  const application = injector.get(ApplicationRef);
  const drawn = createComponent(component, { environmentInjector: application.injector });
  for (const [name, value] of Object.entries(inputs)) drawn.setInput(name, value);
  const element: HTMLElement = drawn.location.nativeElement;
  parent.append(element);
  application.attachView(drawn.hostView);
  return () => {
    drawn.destroy();
    element.remove();
  };
}
