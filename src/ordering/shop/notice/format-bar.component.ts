/*
 * Runs the browser's editing commands on whatever is selected in the document. One table supplies
 * the look of the buttons and the command behind them, and a click hands its entry to apply. The
 * bar holds no reference to the edited block, so it depends on the selection surviving the tap:
 * preventing the default of mousedown keeps the button from taking the focus.
 */
import { ChangeDetectionStrategy, Component } from '@angular/core';

interface Format {
  label: string;
  sign: string;
  look: string;
  command: string;
  /**
   * Needed only by commands that take an argument, as a colour or a size does; bold has none.
   */
  value?: string;
}

/** It is stored in the notice, so it cannot be one of the theme's variables. */
const RED = '#cf2a1a';

const FORMATS: Format[] = [
  { label: 'Bold', sign: 'B', look: 'font-weight: 750', command: 'bold' },
  { label: 'Italic', sign: 'I', look: 'font-style: italic', command: 'italic' },
  { label: 'Underline', sign: 'U', look: 'text-decoration: underline', command: 'underline' },
  { label: 'Red', sign: 'A', look: `font-weight: 750; color: ${RED}`, command: 'foreColor', value: RED },
  { label: 'Large', sign: 'A', look: 'font-size: var(--sv-xl)', command: 'fontSize', value: '5' },
  { label: 'Remove formatting', sign: 'Aa', look: 'text-decoration: line-through', command: 'removeFormat' },
];

/** Formats the text that is selected in an editable block. Its buttons leave the focus there. */
@Component({
  selector: 'app-format-bar',
  changeDetection: ChangeDetectionStrategy.OnPush,
  host: { role: 'toolbar', 'aria-label': 'Formatting' },
  template: `
    @for (format of formats; track format) {
      <button [attr.aria-label]="format.label" [style]="format.look" (mousedown)="$event.preventDefault()" (click)="apply(format)">
        {{ format.sign }}
      </button>
    }
  `,
  styles: `
    :host {
      display: flex;
      gap: var(--sv-4);
      padding: 0 var(--sv-24);
    }
    button {
      flex: 1;
      min-height: 44px;
      border-radius: var(--sv-r-s);
      font-size: var(--sv-m);
      color: var(--sv-text);
      background: var(--sv-sunken);
    }
  `,
})
export class FormatBarComponent {
  protected readonly formats = FORMATS;

  protected apply({ command, value }: Format) {
    // The false asks the browser for no interface of its own; value stays undefined for plain
    // commands.
    document.execCommand(command, false, value);
  }
}
