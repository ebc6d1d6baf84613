import type { Type } from '@angular/core';
import type { Wording } from '#records/markup';

// Everything that can be laid over a screen, as plain descriptions. The presenter draws them.

export interface ButtonView {
  text: string;
  role?: 'cancel' | 'destructive' | 'selected';
  icon?: string;
  cssClass?: string;
  disabled?: boolean;
  /** For a button that is only an icon: `{ 'aria-label': 'Refresh' }`. */
  htmlAttributes?: Record<string, string>;
}

export interface ToastOptions {
  header?: string;
  color?: string;
  /** Milliseconds; 0 keeps the toast until it is dismissed. */
  duration?: number;
  position?: 'top' | 'middle' | 'bottom';
  icon?: string;
  cssClass?: string;
  /** "stacked" puts the buttons under the message, which a long one needs on a phone. */
  layout?: 'baseline' | 'stacked';
}

export interface AlertOptions {
  header?: string;
  subHeader?: string;
  message?: Wording;
  /** Classes beside `servoraTheme`, which every alert has. */
  cssClass?: string;
  backdropDismiss?: boolean;
  /** Milliseconds after which the alert closes by itself. */
  duration?: number;
}

export interface FormField {
  type?: 'text' | 'number' | 'tel' | 'email' | 'password' | 'url' | 'date' | 'time' | 'textarea';
  label?: string;
  placeholder?: string;
  value?: string | number | null;
  min?: string | number;
  max?: string | number;
  disabled?: boolean;
  /** Further attributes of the input element: `inputmode`, `maxlength`, `step`. */
  attributes?: Record<string, string | number | boolean>;
}

export interface Choice<Value> {
  label: string;
  value: Value;
  checked?: boolean;
  disabled?: boolean;
}

export interface SheetOptions {
  header?: string;
  subHeader?: string;
  cssClass?: string;
  backdropDismiss?: boolean;
}

export interface LoadingOptions {
  /** False shows the message alone. */
  spinner?: false | 'bubbles' | 'circles' | 'circular' | 'crescent' | 'dots' | 'lines';
  duration?: number;
  backdropDismiss?: boolean;
  cssClass?: string;
}

export interface PickerColumn<Value = unknown> {
  /** Read out by screen readers. */
  label: string;
  options: readonly { text: string; value: Value }[];
  /** The value shown at first; without it, the first option. */
  selected?: Value;
  /** A fixed text after the column, as the ":" of a time. */
  suffix?: string;
}

export interface PickerOptions {
  header?: string;
  ok?: string;
  cancel?: string;
  cssClass?: string;
  backdropDismiss?: boolean;
}

export interface ModalOptions {
  /** The name for a screen reader, where the dialog opens without a heading. */
  htmlAttributes?: { 'aria-label': string };
  id?: string;
  cssClass?: string;
  backdropDismiss?: boolean;
  showBackdrop?: boolean;
  animated?: boolean;
  keyboardClose?: boolean;
  breakpoints?: number[];
  initialBreakpoint?: number;
}

export interface PopoverOptions extends Omit<ModalOptions, 'breakpoints' | 'initialBreakpoint'> {
  /** The tap that the popover points at; without it, it stands in the middle. */
  event?: Event;
  side?: 'top' | 'right' | 'bottom' | 'left';
  alignment?: 'start' | 'center' | 'end';
}

/** What stands in an alert's inputs: texts by field name, or the values of the ticked choices. */
export interface Entered {
  texts: Record<string, string>;
  ticked: unknown[];
}

export interface AlertView extends AlertOptions {
  kind: 'alert';
  buttons: ButtonView[];
  fields?: Record<string, FormField>;
  choices?: { type: 'radio' | 'checkbox'; options: readonly Choice<unknown>[] };
  /** Asked when a button other than a cancel button is tapped; false keeps the alert open. */
  accepts?: (entered: Entered, button: number) => boolean;
}
export type ToastView = ToastOptions & { kind: 'toast'; message: Wording; buttons: ButtonView[] };
type SheetView = SheetOptions & { kind: 'sheet'; buttons: ButtonView[] };
export type LoadingView = LoadingOptions & { kind: 'loading'; message?: Wording };
export type PickerView = PickerOptions & { kind: 'picker'; ok: string; columns: readonly PickerColumn[] };
type ModalView = ModalOptions & { kind: 'modal'; component: Type<unknown>; inputs: object };
type PopoverView = PopoverOptions & { kind: 'popover'; component: Type<unknown>; inputs: object };
export type View = ToastView | AlertView | SheetView | LoadingView | PickerView | ModalView | PopoverView;

/** How a view ended. It is empty after a tap beside it, or when its time was up. */
export interface Outcome {
  /** Which of its buttons was tapped, counted from 0. */
  button?: number;
  entered?: Entered;
  data?: unknown;
  role?: string;
}

export interface Showing {
  /** Settles once the view has come in, or will not come at all. */
  opened: Promise<void>;
  closed: Promise<Outcome>;
  /** Safe at any moment: before the view has come in, and after it has gone. */
  dismiss(outcome?: Outcome): void;
}
