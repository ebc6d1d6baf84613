import { Injectable, type Type } from '@angular/core';
import { NavController } from '@ionic/angular/nav-controller';
import type { Held } from '#platform';
import type { Closed, Dialog, InputsOf, ResultOf } from './dialog';
import { Messages, type Question } from './messages';
import { Presenter } from './presenter';
import type { ModalOptions, PopoverOptions, Showing } from './views';
import { askOnce } from './while-shown';

/** Refuses a misspelt input also where the inputs were put together beforehand. */
type Only<Given, Known> = Given & Record<Exclude<keyof Given, keyof Known>, never>;
type Closable<Result> = object & { closesWith?: Result };

/** Opens and closes modals and popovers. */
@Injectable({ providedIn: 'root' })
export class Dialogs {
  private readonly names = new Map<Dialog<unknown>, string>();
  /** Those that are still coming in, whoever opened them. */
  private readonly opening = new Set<Type<unknown>>();

  constructor(
    private readonly presenter: Presenter,
    private readonly messages: Messages,
    private readonly nav: NavController,
  ) {}

  /**
   * `held` is the opener's. It keeps each dialog open once at a time, and closes it when it is released; so a modal that
   * releases its own when it is destroyed takes along those above it. `frame` is what differs this time, as a popover's `event`.
   */
  async open<Component, Given extends InputsOf<Component>>(
    held: Held,
    dialog: Dialog<Component>,
    inputs: Only<Given, InputsOf<Component>>,
    frame: ModalOptions | PopoverOptions = {},
  ): Promise<Closed<ResultOf<Component>>> {
    if (this.isOpen(held, dialog)) return { aborted: 'duplicate' };
    const closed = await askOnce(held, this.nameOf(dialog), () => this.show(dialog, inputs, frame));
    return (closed ?? { aborted: 'left' }) as Closed<ResultOf<Component>>;
  }

  isOpen(held: Held, dialog: Dialog<unknown>): boolean {
    return held.has(this.nameOf(dialog));
  }

  /** For an opener that takes its dialog away again. */
  dismiss(held: Held, dialog: Dialog<unknown>) {
    held.release(this.nameOf(dialog));
  }

  /** `dialogs.close(this, dish, 'confirm')` closes the caller's own dialog, also when another lies above it. */
  close<Result = never>(own: Closable<Result>, data?: NoInfer<Result>, role?: string): Promise<void> {
    return this.presenter.close(own, { data, role });
  }

  /** For a screen that also has a route: as a dialog it closes with `data`, as a page it goes back to `address`. */
  async leave<Result = never>(own: Closable<Result>, address: string, data?: NoInfer<Result>, role?: string): Promise<void> {
    if (this.presenter.isDialog(own)) await this.close(own, data, role);
    else await this.nav.navigateBack(address);
  }

  private nameOf(dialog: Dialog<unknown>): string {
    const name = this.names.get(dialog) ?? `dialog ${this.names.size}`;
    this.names.set(dialog, name);
    return name;
  }

  private show(dialog: Dialog<unknown>, inputs: object, frame: ModalOptions | PopoverOptions): Question<Closed> {
    let showing: Showing | undefined;
    let wanted = true;

    const untilClosed = async (): Promise<Closed> => {
      const component = await this.load(dialog);
      if (!component) return { aborted: 'failed' };
      if (!wanted) return { aborted: 'left' };
      if (this.opening.has(component)) return { aborted: 'duplicate' };

      this.opening.add(component);
      showing = this.presenter.show({ kind: dialog.kind, ...dialog.frame, ...frame, component, inputs });
      await showing.opened;
      this.opening.delete(component);
      const { data, role } = await showing.closed;
      if (!wanted) return { aborted: 'left' };
      return role === 'failed' ? { aborted: 'failed' } : { data, role };
    };
    const dismiss = () => {
      wanted = false;
      showing?.dismiss();
    };
    return Object.assign(untilClosed(), { dismiss });
  }

  private async load(dialog: Dialog<unknown>): Promise<Type<unknown> | undefined> {
    try {
      return await dialog.load();
    } catch (error) {
      console.warn('A dialog could not be loaded.', error);
      void this.messages.offerReload();
      return undefined;
    }
  }
}
