/*
 * Draws the menu button, heading and projected tools of an admin page, with an optional second bar
 * of tabs. The page passes in the tabs and binds the chosen one both ways.
 */
import { ChangeDetectionStrategy, Component, input, model } from '@angular/core';
import { IonMenuButton } from '@ionic/angular/ion-menu-button';
import { UiModule } from '#ui/controls';

export interface Tab<Value> {
  /**
   * Identifies the tab in the loop and is what `tab` is set to, so it must be unique within a
   * list.
   */
  value: Value;
  label: string;
}

/** The header of a page of the side menu. Its content is the tools at its end. */
@Component({
  selector: 'app-admin-header',
  imports: [UiModule, IonMenuButton],
  changeDetection: ChangeDetectionStrategy.OnPush,
  template: `
    <ion-header>
      <ion-toolbar>
        <ion-buttons slot="start"><ion-menu-button color="dark" /></ion-buttons>
        <ion-title>{{ heading() }}</ion-title>
        <ion-buttons slot="end"><ng-content /></ion-buttons>
      </ion-toolbar>
      @if (tabs().length) {
        <ion-toolbar>
          <ion-segment scrollable [ngModel]="tab()" (ngModelChange)="tab.set($event)">
            @for (each of tabs(); track each.value) {
              <ion-segment-button [value]="each.value">{{ each.label }}</ion-segment-button>
            }
          </ion-segment>
        </ion-toolbar>
      }
    </ion-header>
  `,
  styles: `
    ion-segment {
      width: fit-content;
      max-width: calc(100% - var(--sv-16));
      margin: var(--sv-4) auto;
      grid-auto-columns: auto;
    }
    ion-segment-button {
      min-width: max-content;
    }
  `,
})
export class AdminHeaderComponent<Value extends string> {
  readonly heading = input.required<string>();
  /**
   * While this is empty the second bar is not drawn at all.
   */
  readonly tabs = input<readonly Tab<Value>[]>([]);
  /**
   * A model, so a choice in the segment reaches the page and a value set by the page moves the
   * segment.
   */
  readonly tab = model<Value>();
}
