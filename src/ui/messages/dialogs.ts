import { Injectable, type Type } from '@angular/core';
import { Messages } from './messages';
import { Presenter } from './presenter';
import type { ModalOptions, Outcome, PopoverOptions, Showing, View } from './views';

/** A component, or the loader that an index offers for it. */
export type Openable<Component> = Type<Component> | (() => Promise<Type<Component>>);

/** A component tells what it closes with by `declare readonly closesWith: Dish`. */
export type ResultOf<Component> = Component extends { closesWith: infer Result } ? Result : unknown;

export interface Closed<Result = unknown> {
  data?: Result;
  /** What the component gave; else "backdrop", "duplicate" for a double tap, or "failed" when it could not be loaded. */
  role?: string;
}

/** The result to wait for. The opener may close the dialog itself. */
export type Dialog<Result = unknown> = Promise<Closed<Result>> & { dismiss(data?: Result, role?: string): void };

/** Modals and popovers. Inputs are set on the component's fields before its first check, not in its constructor. */
@Injectable({ providedIn: 'root' })
export class Dialogs {
  private readonly opening = new Set<Type<unknown>>();

  constructor(
    private readonly presenter: Presenter,
    private readonly messages: Messages,
  ) {}

  modal<Component>(
    source: Openable<Component>,
    inputs: NoInfer<Partial<Component>> = {},
    options: ModalOptions = {},
  ): Dialog<ResultOf<Component>> {
    return this.open(source, component => ({ kind: 'modal', ...options, component, inputs }));
  }

  popover<Component>(
    source: Openable<Component>,
    inputs: NoInfer<Partial<Component>> = {},
    options: PopoverOptions = {},
  ): Dialog<ResultOf<Component>> {
    return this.open(source, component => ({ kind: 'popover', ...options, component, inputs }));
  }

  /** `dialogs.close(this, dish, 'confirm')` closes the caller's own dialog, also when another lies above it. */
  close(own: object, data?: unknown, role?: string): Promise<void> {
    return this.presenter.close(own, { data, role });
  }

  private open<Result>(source: Openable<unknown>, viewOf: (component: Type<unknown>) => View): Dialog<Result> {
    let showing: Showing | undefined;
    let early: Outcome | undefined;

    const show = async (): Promise<Outcome> => {
      const component = await this.load(source);
      if (!component) return { role: 'failed' };
      if (early) return early;
      if (this.opening.has(component)) return { role: 'duplicate' };

      this.opening.add(component);
      showing = this.presenter.show(viewOf(component));
      await showing.opened;
      this.opening.delete(component);
      return showing.closed;
    };
    const dismiss = (data?: Result, role?: string) => (showing ? showing.dismiss({ data, role }) : (early ??= { data, role }));
    return Object.assign(show() as Promise<Closed<Result>>, { dismiss });
  }

  private async load(source: Openable<unknown>): Promise<Type<unknown> | undefined> {
    if (isComponent(source)) return source;
    try {
      return await source();
    } catch (error) {
      console.warn('A dialog could not be loaded.', error);
      void this.messages.offerReload();
      return undefined;
    }
  }
}

/** A class has a prototype that cannot be replaced; a loader has none, or an ordinary one. */
function isComponent(source: Openable<unknown>): source is Type<unknown> {
  return Object.getOwnPropertyDescriptor(source, 'prototype')?.writable === false;
}
