import { type Injector, NgZone } from '@angular/core';
import { ActionSheetController } from '@ionic/angular/action-sheet-controller';
import { AlertController } from '@ionic/angular/alert-controller';
import { LoadingController } from '@ionic/angular/loading-controller';
import { ModalController } from '@ionic/angular/modal-controller';
import type { ModalOptions } from '@ionic/core';
import { PopoverController } from '@ionic/angular/popover-controller';
import { ToastController } from '@ionic/angular/toast-controller';
import { joinWords, typedAmount } from '#records';
import { isLoading, PAGE_LEFT, takeWayOut, wayOutOf } from '../back/way-out';
import type { AlertView, ButtonView, Entered, FormField, LoadingView, Outcome, PickerView, ToastView, View } from './views';
import { htmlOf, type Wording } from '#records/markup';

// Every message is made by `htmlOf`, which escapes all but the app's own markup; so Ionic may show it as HTML.
(window as { Ionic?: { config: { set(name: string, on: boolean): void } } }).Ionic?.config.set('innerHTMLTemplatesEnabled', true);

export interface Overlay {
  present(): Promise<void>;
  dismiss(outcome: Outcome): void;
  closed: Promise<Outcome>;
}

/** What Ionic's overlay elements have in common. */
interface Frame extends HTMLElement {
  present(): Promise<void>;
  dismiss(data?: unknown, role?: string): Promise<boolean>;
  onDidDismiss(): Promise<{ data?: unknown; role?: string }>;
}

export async function createOverlay(view: View, injector: Injector): Promise<Overlay> {
  const tapped: Outcome = {};
  const frame = await createFrame(view, injector, tapped);
  if (view.kind === 'modal' || view.kind === 'popover') frame.addEventListener('didPresent', () => nameByHeading(frame));
  // A turn later: Ionic tells of the dismissal before it hides the frame.
  void frame.onDidDismiss().then(() => setTimeout(uncoverPage));
  let presented = false;
  let discard: (outcome: Outcome) => void;
  return {
    closed: new Promise(resolve => {
      discard = resolve;
      void frame.onDidDismiss().then(({ data, role }) => resolve({ data, role, ...tapped }));
    }),
    async present() {
      presented = true;
      if (isCancellableQuestion(view)) cancelWithPage(frame);
      const tappedFirst: { field?: HTMLElement | null } = {};
      frame.addEventListener('didPresent', () => (tappedFirst.field = frame.querySelector<HTMLElement>('.alert-input:focus')));
      await frame.present();
      // Only now: Ionic moves the focus itself as the last step of presenting.
      if (view.kind === 'alert' && view.fields) readyForTyping(frame, tappedFirst.field);
    },
    dismiss(outcome) {
      if (presented) return void frame.dismiss(outcome.data, outcome.role);
      frame.remove();
      discard(outcome);
    },
  };
}

export const topModal = (injector: Injector): Promise<Frame | undefined> => injector.get(ModalController).getTop();

function isCancellableQuestion(view: View) {
  if (view.kind !== 'alert' && view.kind !== 'sheet' && view.kind !== 'picker') return false;
  return view.backdropDismiss !== false && (view.kind !== 'alert' || view.buttons.length > 1);
}

/** The browser's history can lead away from under a question. Its answer would then act on a page that has gone. */
function cancelWithPage(frame: Frame) {
  const cancel = () => void frame.dismiss();
  document.addEventListener(PAGE_LEFT, cancel);
  frame.addEventListener('willDismiss', () => document.removeEventListener(PAGE_LEFT, cancel));
}

/** Ionic gives the page back to screen readers when its last overlay goes. Of two that go together, neither is the last. */
function uncoverPage() {
  if (document.querySelector(':is(ion-modal, ion-popover, ion-alert, ion-action-sheet, ion-loading):not(.overlay-hidden)')) return;
  document.querySelector('ion-router-outlet')?.removeAttribute('aria-hidden');
  document.body.classList.remove('backdrop-no-scroll');
}

/** A screen reader would announce it as just "dialog". */
function nameByHeading(frame: Frame) {
  const heading = frame.querySelector('ion-title, h1, h2')?.textContent?.trim();
  if (heading) (frame.shadowRoot?.querySelector('[role=dialog]') ?? frame).setAttribute('aria-label', heading);
}

/** Ionic names an alert by its heading alone. */
function nameByMessage(alert: HTMLElement) {
  const message = alert.querySelector('.alert-message');
  if (message) alert.querySelector('.alert-wrapper')?.setAttribute('aria-labelledby', message.id);
}

/** Its buttons note in `tapped` which of them closed the frame. */
function createFrame(view: View, injector: Injector, tapped: Outcome): Promise<Frame> {
  switch (view.kind) {
    case 'toast':
      return createToast(view, injector, tapped);
    case 'alert':
      return createAlert(view, injector, tapped);
    case 'sheet':
      return injector.get(ActionSheetController).create({ ...settingsOf(view), buttons: noting(view.buttons, tapped) });
    case 'loading':
      return createLoading(view, injector);
    case 'picker':
      return createPicker(view, injector);
    case 'modal':
    case 'popover': {
      const { inputs, ...settings } = settingsOf(view);
      const options = { ...settings, component: view.component, componentProps: inputs };
      if (view.kind === 'modal') return createModal(options, injector);
      // Ionic leaves a popover without a role, and many open without a heading.
      const htmlAttributes = { role: 'dialog', 'aria-label': 'Options', ...settings.htmlAttributes };
      return injector.get(PopoverController).create({ ...options, htmlAttributes });
    }
  }
}

/** Back and a tap beside a dialog take the way out that it marks, with all that this asks. */
async function createModal(options: ModalOptions, injector: Injector) {
  const frame = await injector.get(ModalController).create(options);
  // Ionic lets nobody pull down a sheet that may refuse.
  if (options.breakpoints) return frame;
  frame.canDismiss = async (_, role) => {
    if (role !== 'backdrop') return true;
    const wayOut = wayOutOf(frame);
    takeWayOut(wayOut);
    return !wayOut && !isLoading();
  };
  return frame;
}

/** The settings that are shown as texts. Messages are made safe by `messageOf`. */
const TEXTS = ['header', 'subHeader', 'text', 'label'];

/**
 * Ionic would take a setting without a value in place of its default. And texts must be texts: an object that a shop has stored in place of
 * one would become a piece of the page, scripts and all.
 */
function settingsOf<Settings extends object>(view: Settings): Settings {
  const settings = Object.entries(view).filter(([name, value]) => name !== 'kind' && value !== undefined);
  return Object.fromEntries(settings.map(([name, value]) => [name, TEXTS.includes(name) ? String(value ?? '') : value])) as Settings;
}

const messageOf = (wording?: Wording) => htmlOf(wording) || undefined;

function noting(buttons: ButtonView[], tapped: Outcome) {
  return buttons.map((button, at) => ({ ...settingsOf(button), handler: () => void (tapped.button = at) }));
}

function createToast({ layout, ...view }: ToastView, injector: Injector, tapped: Outcome) {
  return injector.get(ToastController).create({
    ...settingsOf(view),
    layout: layout ?? (view.buttons.length > 1 && isCramped() ? 'stacked' : 'baseline'),
    message: messageOf(view.message),
    buttons: noting(view.buttons, tapped),
  });
}

/** With large text on a phone, a message has no room beside two buttons. */
const isCramped = () => innerWidth < 20 * parseFloat(getComputedStyle(document.documentElement).fontSize);

function createLoading({ spinner = 'crescent', message, cssClass, ...view }: LoadingView, injector: Injector) {
  return injector.get(LoadingController).create({
    ...settingsOf(view),
    spinner: spinner || null,
    message: messageOf(message),
    cssClass: joinWords(!spinner && 'inform', cssClass),
  });
}

async function createPicker({ cssClass, backdropDismiss = true, ...picker }: PickerView, injector: Injector) {
  const { ColumnPickerComponent } = await import('./column-picker.component');
  return injector.get(ModalController).create({
    component: ColumnPickerComponent,
    componentProps: { picker },
    cssClass: joinWords('auto-height', cssClass),
    backdropDismiss,
  });
}

async function createAlert({ fields, choices, accepts, duration, ...view }: AlertView, injector: Injector, tapped: Outcome) {
  const answer = (button: number, values: unknown) => {
    const entered = enteredIn(values, choices);
    if (accepts && !injector.get(NgZone).run(() => accepts(entered, button))) return false;
    Object.assign(tapped, { button, entered });
    return true;
  };
  const alert = await injector.get(AlertController).create({
    ...settingsOf(view),
    message: messageOf(view.message),
    cssClass: joinWords('servoraTheme', view.cssClass),
    inputs: choices ? choices.options.map((choice, at) => ({ ...settingsOf(choice), type: choices.type, value: at })) : inputsOf(fields),
    buttons: view.buttons.map((button, at) => ({
      ...settingsOf(button),
      handler: (values: unknown) => button.role === 'cancel' || answer(at, values),
    })),
  });
  if (!view.header && !view.subHeader) alert.addEventListener('ionAlertWillPresent', () => nameByMessage(alert));
  if (fields) alert.addEventListener('ionAlertWillPresent', () => showLabels(alert, Object.values(fields)));
  if (fields) replaceNumbers(alert);
  if (duration) alert.addEventListener('ionAlertDidPresent', () => setTimeout(() => void alert.dismiss(), duration));
  return alert;
}

/**
 * What is typed hidden here is a shop's code. For "off", browsers offer to keep it all the same: they showed it to the guest on whose phone
 * staff had typed it, and filled it in for the next guest at a tablet.
 */
const autocompleteOf = ({ type }: FormField) => (type === 'password' ? 'one-time-code' : 'off');

function inputsOf(fields: AlertView['fields'] = {}) {
  return Object.entries(fields).map(([name, field]) => ({
    ...field,
    name,
    // As text, or Ionic would show a 0 and hand back nothing.
    value: String(field.value ?? ''),
    placeholder: field.placeholder ?? field.label,
    attributes: { 'aria-label': field.label ?? field.placeholder, autocomplete: autocompleteOf(field), ...field.attributes },
  }));
}

/** Ionic gives texts by name, the position of the chosen radio button, or the positions of the ticked boxes. */
function enteredIn(values: unknown, choices: AlertView['choices']): Entered {
  if (!choices) return { texts: { ...(values as Entered['texts']) }, ticked: [] };
  const positions = [values ?? []].flat() as number[];
  return { texts: {}, ticked: positions.map(at => choices.options[at].value) };
}

/** Ionic shows only placeholders, and several filled fields could not be told apart. */
function showLabels(alert: HTMLElement, fields: FormField[]) {
  if (fields.length < 2) return;
  alert.querySelectorAll('.alert-input-wrapper').forEach((wrapper, at) => {
    const { label } = fields[at];
    if (label) wrapper.setAttribute('data-label', label);
  });
}

/**
 * What is typed takes the place of a number that stands there: a "0" behind a surcharge of 10 made it 100. The first tap on it changes nothing, the
 * next places the cursor.
 */
function replaceNumbers(alert: HTMLElement) {
  let inWork: Element | null = null;
  const begin = () => (inWork = document.activeElement);
  const select = () => {
    const field = document.activeElement;
    if (field === inWork || !(field instanceof HTMLInputElement)) return false;
    // Of a phone number, a digit may be missing.
    if (field.type === 'tel' || typedAmount(field.value) === undefined) return false;
    // Were it selected anew, a phone would take the next tap for the first.
    if (String(getSelection()) !== field.value) field.select();
    return true;
  };
  alert.addEventListener('focusin', select);
  alert.addEventListener('input', begin);
  alert.addEventListener('mouseup', event => {
    // The browser would place the cursor now.
    if (select()) event.preventDefault();
    begin();
  });
}

/**
 * Puts the cursor in the field that was tapped while the alert opened, or else in the first, and lets Enter stand for the main button
 * where there is just one.
 */
function readyForTyping(alert: HTMLElement, tapped?: HTMLElement | null) {
  (tapped ?? alert.querySelector<HTMLElement>('.alert-input:enabled'))?.focus();
  alert.addEventListener('keydown', event => {
    if (event.key !== 'Enter' || event.isComposing || !(event.target instanceof HTMLInputElement)) return;
    const main = alert.querySelectorAll<HTMLElement>('.alert-button:not(.alert-button-role-cancel)');
    if (main.length === 1) main[0].click();
  });
}
