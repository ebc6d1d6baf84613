/*
 * Draws the toolbar for changing the floor layout and passes each click straight to the
 * FloorEditing object it is given. It holds no state of its own: the layout, the saving and the
 * question about unsaved changes are left to that object. While its gridLoading is set, the
 * wrapper around the buttons is inert, so neither a tap nor the keyboard can start another change,
 * not even Close.
 */
import { Component, Input } from '@angular/core';
import { UiModule } from '#ui/controls';
import type { FloorEditing } from '../floor-editing';

/** The tools of the layout's edit mode. They lie over the header, where no toast takes their place. */
@Component({
  selector: 'app-floor-edit-bar',
  imports: [UiModule],
  host: { role: 'toolbar', 'aria-label': 'Edit Table Set' },
  template: `
    <strong>Edit Table Set</strong>
    <div [inert]="editing.gridLoading">
      <button (click)="editing.addTable()">Add table</button>
      <button (click)="editing.addBrick()">Add brick</button>
      <button aria-label="Restore or Reset" (click)="editing.resetTableSet()"><ion-icon name="refresh" aria-hidden="true" /></button>
      <button aria-label="Save" (click)="editing.saveTableSet()"><ion-icon name="save" aria-hidden="true" /></button>
      <button aria-label="Layout size" (click)="editing.gridLimit()"><ion-icon name="expand" aria-hidden="true" /></button>
      <button way-out aria-label="Close" (click)="editing.check_discardGridChanges()"><ion-icon name="close" aria-hidden="true" /></button>
    </div>
  `,
  styles: `
    :host {
      position: fixed;
      z-index: 20;
      inset: 0 0 auto;
      display: flex;
      flex-wrap: wrap;
      align-items: center;
      gap: var(--sv-4) var(--sv-16);
      padding: calc(var(--sv-4) + var(--ion-safe-area-top, 0px)) var(--sv-12) var(--sv-4);
      color: var(--ion-color-danger-contrast);
      background: var(--ion-color-danger);
      box-shadow: var(--sv-over);
    }
    strong {
      flex: 100 0 auto;
      padding-block: var(--sv-8);
      font-size: var(--sv-l);
    }
    div {
      display: flex;
      flex: 1 1 auto;
      flex-wrap: wrap;
      gap: var(--sv-4);
    }
    button {
      display: grid;
      flex: 1 0 auto;
      place-items: center;
      min-width: 40px;
      min-height: 44px;
      padding-inline: var(--sv-8);
      border-radius: var(--sv-r-s);
      /* On a phone the largest letters would push the last button onto the tables. */
      font: 650 min(var(--sv-s), 3.8vw) var(--ion-font-family);
      background: rgb(0 0 0 / 20%);
    }
    ion-icon {
      font-size: min(var(--sv-xl), 6vw);
    }
  `,
})
export class EditBarComponent {
  /**
   * gridLoading is read from here as a plain property, so the bar depends on being checked along
   * with its parent. Under OnPush, a change inside this same object would not by itself refresh
   * the inert state.
   */
  @Input({ required: true }) editing!: FloorEditing;
}
