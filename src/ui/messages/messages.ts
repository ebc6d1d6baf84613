import { Injectable } from '@angular/core';
import { lineIcon } from '../icons';
import { Presenter } from './presenter';
import { NOT_OPENED, reloadApp } from './reload';
import type {
  AlertOptions,
  AlertView,
  ButtonView,
  Choice,
  FormField,
  LoadingOptions,
  Outcome,
  PickerColumn,
  PickerOptions,
  SheetOptions,
  Showing,
  ToastOptions,
  View,
} from './views';
import { htmlOf, type Wording } from '#records/markup';

/** An answer to wait for. Whoever asked may withdraw the question, which counts as cancelled. */
export type Question<Answer> = Promise<Answer> & { dismiss(): void };

/** Something shown that nobody has to wait for. */
export interface Notice {
  dismiss(): void;
  /** Settles when it has gone: true if its button was tapped. */
  closed: Promise<boolean>;
}

/** A button answers with its `value`, or else its text. "Cancel", "Close" and "Back" as bare texts have the cancel role. */
export type Button = string | (ButtonView & { value?: unknown });
type AnswerOf<Tapped> = Tapped extends string
  ? Tapped
  : Tapped extends { value: infer Value }
    ? Value
    : Tapped extends { text: infer Text }
      ? Text
      : never;

/** The two buttons of a question; `cancel: false` leaves the first out. */
interface TwoButtonOptions extends AlertOptions {
  ok?: string;
  cancel?: string | false;
}

/** Judges what was entered. A text or false keeps the alert open, and the text is shown as a toast. */
type Check<Entered extends unknown[]> = (...entered: Entered) => Wording | boolean | undefined;

interface MessageDefaults {
  toast?: ToastOptions;
  alert?: AlertOptions;
}

const CANCEL_TEXTS = ['Cancel', 'Close', 'Back'];
const CROSS: ButtonView = {
  text: '',
  icon: lineIcon('M144 144l224 224M368 144L144 368'),
  role: 'cancel',
  htmlAttributes: { 'aria-label': 'Close' },
};

/** Toasts, alerts, sheets, pickers and loading notices. Whatever is cancelled or tapped away answers `undefined`. */
@Injectable({ providedIn: 'root' })
export class Messages {
  private defaults: MessageDefaults = { toast: { color: 'dark', duration: 2000, position: 'bottom' } };
  /** Shared by all screens, whatever their defaults. */
  private shared: { toast?: Showing; opening: Set<string> } = { opening: new Set() };

  constructor(private readonly presenter: Presenter) {}

  /** The same messages with one screen's habits: `messages.withDefaults({ toast: { duration: 2200 } })`. */
  withDefaults({ toast, alert }: MessageDefaults): Messages {
    const own = new Messages(this.presenter);
    own.defaults = { toast: over(this.defaults.toast, toast), alert: over(this.defaults.alert, alert) };
    own.shared = this.shared;
    return own;
  }

  /** Takes the place of the toast before it. `closable` puts a cross after its button, or that text before it. */
  toast(
    message: Wording,
    { button, closable, ...options }: ToastOptions & { button?: string | ButtonView; closable?: boolean | string } = {},
  ): Notice {
    const buttons = button ? [viewOf(button)] : [];
    if (button && closable === true) buttons.push(CROSS);
    if (button && typeof closable === 'string') buttons.unshift({ text: closable, role: 'cancel' });
    this.dismissToast();
    this.shared.toast = this.presenter.show({ kind: 'toast', ...over(this.defaults.toast, options), message, buttons });
    return noticeOf(this.shared.toast, typeof closable === 'string' ? 1 : 0);
  }

  /** For a part of the app that could not be fetched. `address` is the page that was meant to open; the offer of that stays. */
  async offerReload(address?: string): Promise<void> {
    const offer = this.toast(NOT_OPENED, { button: 'Reload', closable: true, layout: 'stacked', duration: address ? 0 : 10_000 });
    if ((await offer.closed) && !(await reloadApp(address))) return this.offerReload(address);
  }

  /** For good news that arrives late, and must not push away a failure that is being read. */
  async toastInTurn(message: Wording, options?: ToastOptions) {
    let shown: Showing | undefined;
    while (shown !== this.shared.toast) await (shown = this.shared.toast)?.closed;
    this.toast(message, options);
  }

  dismissToast() {
    this.shared.toast?.dismiss();
  }

  /** Has one button "OK" unless told otherwise. */
  alert<const Tapped extends Button = 'OK'>(
    options: AlertOptions & { buttons?: readonly Tapped[] },
  ): Question<AnswerOf<Tapped> | undefined> {
    const buttons = options.buttons ?? (['OK'] as Tapped[]);
    return this.askInAlert({ ...options, buttons: buttons.map(viewOf) }, ({ button }) => answerOf(buttons[button]));
  }

  confirm(options: TwoButtonOptions): Question<boolean> {
    const question = this.askInAlert(withTwoButtons(options), () => true);
    return Object.assign(question.then(Boolean), { dismiss: question.dismiss });
  }

  /** Asks for one text. An empty field answers the empty text. */
  prompt({
    field = {},
    check,
    ...options
  }: TwoButtonOptions & { field?: FormField; check?: Check<[text: string]> }): Question<string | undefined> {
    return this.askInAlert(
      { ...withTwoButtons(options), fields: { text: field }, accepts: ({ texts }) => this.passes(check?.(texts['text'])) },
      ({ entered }) => entered.texts['text'],
    );
  }

  /** Asks for several texts, or for texts with more than one way to go on. */
  form<Name extends string, const Tapped extends Button = 'OK'>({
    check,
    buttons = ['Cancel', 'OK'] as Tapped[],
    ...options
  }: AlertOptions & {
    fields: Record<Name, FormField>;
    buttons?: readonly Tapped[];
    check?: Check<[values: Record<Name, string>, button: AnswerOf<Tapped>]>;
  }): Question<{ button: AnswerOf<Tapped>; values: Record<Name, string> } | undefined> {
    return this.askInAlert(
      { ...options, buttons: buttons.map(viewOf), accepts: ({ texts }, button) => this.passes(check?.(texts, answerOf(buttons[button]))) },
      ({ button, entered }) => ({ button: answerOf(buttons[button]), values: entered.texts }),
    );
  }

  /** One of several, as radio buttons. */
  choose<Value>({
    options,
    check,
    ...rest
  }: TwoButtonOptions & { options: readonly Choice<Value>[]; check?: Check<[chosen: Value | undefined]> }): Question<Value | undefined> {
    return this.askInAlert(
      { ...withTwoButtons(rest), choices: { type: 'radio', options }, accepts: ({ ticked }) => this.passes(check?.(ticked[0] as Value)) },
      ({ entered }) => entered.ticked[0] as Value,
    );
  }

  /** One of several, with more than one way to go on. */
  chooseAnd<Value, const Tapped extends Button>({
    options,
    buttons,
    ...rest
  }: AlertOptions & {
    options: readonly Choice<Value>[];
    buttons: readonly Tapped[];
  }): Question<{ button: AnswerOf<Tapped>; chosen?: Value } | undefined> {
    return this.askInAlert({ ...rest, buttons: buttons.map(viewOf), choices: { type: 'radio', options } }, ({ button, entered }) => ({
      button: answerOf(buttons[button]),
      chosen: entered.ticked[0] as Value,
    }));
  }

  /** Any of several, as tick boxes. */
  chooseMany<Value>({
    options,
    check,
    ...rest
  }: TwoButtonOptions & { options: readonly Choice<Value>[]; check?: Check<[chosen: Value[]]> }): Question<Value[] | undefined> {
    return this.askInAlert(
      { ...withTwoButtons(rest), choices: { type: 'checkbox', options }, accepts: ({ ticked }) => this.passes(check?.(ticked as Value[])) },
      ({ entered }) => entered.ticked as Value[],
    );
  }

  /** Any of several, with more than one way to go on. */
  chooseManyAnd<Value, const Tapped extends Button>({
    options,
    buttons,
    ...rest
  }: AlertOptions & { options: readonly Choice<Value>[]; buttons: readonly Tapped[] }): Question<
    { button: AnswerOf<Tapped>; chosen: Value[] } | undefined
  > {
    return this.askInAlert({ ...rest, buttons: buttons.map(viewOf), choices: { type: 'checkbox', options } }, ({ button, entered }) => ({
      button: answerOf(buttons[button]),
      chosen: entered.ticked as Value[],
    }));
  }

  sheet<const Tapped extends Button>(options: SheetOptions & { buttons: readonly Tapped[] }): Question<AnswerOf<Tapped> | undefined> {
    const buttons = options.buttons.map(viewOf);
    return this.ask({ kind: 'sheet', ...options, buttons }, ({ button }) =>
      goesOn(buttons, button) ? answerOf(options.buttons[button]) : undefined,
    );
  }

  /** Wheels with one button "Confirm"; answers with the chosen option of each column. */
  pick<const Columns extends readonly PickerColumn[]>(
    options: PickerOptions & { columns: Columns },
  ): Question<{ [At in keyof Columns]: Columns[At]['options'][number] } | undefined> {
    return this.ask(
      { kind: 'picker', ok: 'Confirm', ...options },
      ({ data }) => (data as number[] | undefined)?.map((position, at) => options.columns[at].options[position]) as never,
    );
  }

  /** Stays until it is dismissed or its `duration` is over. Where there is one thing to wait for, use `while`. */
  loading(message?: Wording, options: LoadingOptions = {}): Notice {
    return noticeOf(this.presenter.show({ kind: 'loading', ...options, message }));
  }

  /** Shows a loading notice until the work has ended, well or badly, and returns once the notice has gone. */
  async while<Result>(work: Promise<Result> | (() => Promise<Result>), message?: Wording, options?: LoadingOptions): Promise<Result> {
    const loading = this.loading(message, options);
    try {
      return await (typeof work === 'function' ? work() : work);
    } finally {
      loading.dismiss();
      await loading.closed;
    }
  }

  private passes(verdict: Wording | boolean | undefined): boolean {
    if (verdict === undefined || typeof verdict === 'boolean') return verdict !== false;
    this.toast(verdict);
    return false;
  }

  private askInAlert<Answer>(alert: Omit<AlertView, 'kind'>, read: (outcome: Required<Pick<Outcome, 'button' | 'entered'>>) => Answer) {
    return this.ask({ kind: 'alert', ...over(this.defaults.alert, alert) }, ({ button, entered, role }) => {
      if (role === 'backdrop' && isNotice(alert)) return read({ button: 0, entered: { texts: {}, ticked: [] } });
      return entered && goesOn(alert.buttons, button) ? read({ button, entered }) : undefined;
    });
  }

  /** The same question, asked again while it is still coming in, is a double tap and counts as cancelled. */
  private ask<Answer>(view: Extract<View, { kind: 'alert' | 'sheet' | 'picker' }>, read: (outcome: Outcome) => Answer): Question<Answer> {
    const { opening } = this.shared;
    const words = view.kind === 'alert' ? [view.subHeader, htmlOf(view.message)] : view.kind === 'sheet' ? view.buttons : [];
    const key = JSON.stringify([view.kind, view.header, words]);
    if (opening.has(key)) return Object.assign(Promise.resolve(read({})), { dismiss: () => undefined });

    opening.add(key);
    const showing = this.presenter.show(view);
    void showing.opened.then(() => opening.delete(key));
    const dismiss = () => {
      opening.delete(key);
      showing.dismiss();
    };
    return Object.assign(showing.closed.then(read), { dismiss });
  }
}

/** A setting without a value leaves the default as it is. */
function over<Defaults extends object, Own extends object>(defaults: Defaults | undefined, own: Own | undefined) {
  return { ...defaults, ...Object.fromEntries(Object.entries(own ?? {}).filter(([, value]) => value !== undefined)) } as Defaults & Own;
}

function viewOf(button: Button): ButtonView {
  if (typeof button === 'string') return { text: button, role: CANCEL_TEXTS.includes(button) ? 'cancel' : undefined };
  const { value: _, ...view } = button;
  return view;
}

function answerOf<Tapped extends Button>(button: Tapped) {
  const tapped: Button = button;
  return (typeof tapped === 'string' ? tapped : 'value' in tapped ? tapped.value : tapped.text) as AnswerOf<Tapped>;
}

function goesOn(buttons: ButtonView[], tapped: number | undefined): tapped is number {
  return tapped !== undefined && buttons[tapped].role !== 'cancel';
}

/** It has been read, however it is put away. */
function isNotice({ buttons, fields, choices }: Omit<AlertView, 'kind'>): boolean {
  return buttons.length === 1 && buttons[0].text === 'OK' && !fields && !choices;
}

function withTwoButtons({ ok = 'OK', cancel = 'Cancel', ...options }: TwoButtonOptions) {
  const buttons: ButtonView[] = cancel ? [{ text: cancel, role: 'cancel' }, { text: ok }] : [{ text: ok }];
  return { ...options, buttons };
}

function noticeOf(showing: Showing, buttonAt = 0): Notice {
  return { dismiss: () => showing.dismiss(), closed: showing.closed.then(({ button }) => button === buttonAt) };
}
