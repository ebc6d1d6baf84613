import type { Type } from '@angular/core';
import type { ModalOptions, PopoverOptions } from './views';

/** A component and the frame that it is shown in. Whoever owns the component makes one, and `Dialogs` opens it. */
export interface Dialog<Component> {
  readonly kind: 'modal' | 'popover';
  /** Fetches the component. Call it ahead for a dialog that must open at once, or without a network. */
  readonly load: () => Promise<Type<Component>>;
  readonly frame: ModalOptions | PopoverOptions;
}

export function modal<Component>(load: () => Promise<Type<Component>>, frame: ModalOptions = {}): Dialog<Component> {
  return { kind: 'modal', load, frame };
}

const isPhone = () => globalThis.innerWidth < 768;

/** On a phone the modal is a sheet, which a swipe down closes. */
export const sheetOnPhones = (frame: ModalOptions): ModalOptions => ({
  ...frame,
  get breakpoints() {
    return isPhone() ? [0, 1] : undefined;
  },
  get initialBreakpoint() {
    return isPhone() ? 1 : undefined;
  },
});

export function popover<Component>(load: () => Promise<Type<Component>>, frame: PopoverOptions = {}): Dialog<Component> {
  return { kind: 'popover', load, frame };
}

/**
 * The fields that an opener must set, and those it may: `declare readonly opensWith: Inputs<DishPage, 'dish', 'title'>`.
 * They are set before the component's first check, not in its constructor.
 */
export type Inputs<Component, Needed extends keyof Component, Optional extends keyof Component = never> = Required<
  Pick<Component, Needed>
> &
  Partial<Pick<Component, Exclude<Optional, Needed>>>;

/** A component without `opensWith` takes nothing. */
export type InputsOf<Component> = Component extends { opensWith: infer Taken } ? Taken : object;

/** A component tells what it closes with by `declare readonly closesWith: Dish`. Without that it has no result. */
export type ResultOf<Component> = Component extends { closesWith: infer Result } ? Result : never;

export interface Closed<Result = unknown> {
  data?: Result;
  /** What the component gave, or "backdrop". */
  role?: string;
  /** Nobody closed it, so there is nothing to go on with: it was open already, its opener was left, or it could not be loaded. */
  aborted?: 'duplicate' | 'left' | 'failed';
}
