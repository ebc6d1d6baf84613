/*
 * Puts a local terminal on the page and returns it for use as the EFTPOS client. The panel and the
 * caller share one `LocalTerminal`: calls from the till set its `screen`, the template shows that
 * screen's keys, and a click goes back through `press`. While `screen` is undefined the panel
 * draws nothing.
 */
import { Component, type Injector, Input } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { draw } from '../draw';
import { LocalTerminal } from './local-terminal';

/** The local terminal, in a corner of the screen and above every dialog, while it waits for somebody. */
@Component({
  selector: 'app-local-terminal',
  imports: [IonButton],
  template: `
    @if (terminal.screen; as screen) {
      <section class="sv-card sv-dark" aria-label="Test terminal">
        <span class="sv-help">Test terminal · {{ screen.title }}</span>
        <strong class="sv-money">{{ screen.value }}</strong>
        @for (key of keysOf(screen.keys); track key) {
          <ion-button [color]="$first ? 'success' : 'light'" (click)="terminal.press(key)">{{ key }}</ion-button>
        }
      </section>
    }
  `,
  styles: `
    section {
      position: fixed;
      right: var(--sv-16);
      bottom: var(--sv-16);
      z-index: 100000;
      display: grid;
      gap: var(--sv-8);
      width: 17rem;
      color: var(--sv-text);
      box-shadow: var(--sv-over);
    }
    strong {
      font-size: var(--sv-2xl);
    }
    ion-button {
      margin: 0;
    }
  `,
})
class LocalTerminalComponent {
  @Input({ required: true }) terminal!: LocalTerminal;

  /**
   * A template reaches only members of its component, not globals such as `Object`.
   */
  readonly keysOf = Object.keys;
}

/**
 * Each call makes a terminal with an empty journal and a panel of its own.
 */
export function localTerminal(injector: Injector) {
  const terminal = new LocalTerminal();
  draw(injector, LocalTerminalComponent, 'body', { terminal });
  return terminal;
}
