/*
 * Lists a user's shops under a heading that opens and closes them. The component holds no open
 * state: a tap on the heading emits toggled, and the rows appear when the parent sets isOpen. A
 * tap on a row emits its entry and does not close the list, so the parent has to do both the
 * switching and the closing.
 */
import { ChangeDetectionStrategy, Component, input, output } from '@angular/core';
import { isOwner, type ShoplistEntry } from '#records';
import { UiModule } from '#ui/controls';

/** The drop-down of somebody who belongs to several shops. */
@Component({
  selector: 'app-shop-selector',
  imports: [UiModule],
  changeDetection: ChangeDetectionStrategy.OnPush,
  template: `
    <ion-list lines="none">
      <ion-item button [detail]="false" (click)="toggled.emit()">
        <ion-label
          ><b>{{ shopname() }}</b></ion-label
        >
        <ion-icon slot="end" aria-hidden="true" [name]="isOpen() ? 'chevron-up' : 'chevron-down'" />
      </ion-item>
      @if (isOpen()) {
        @for (entry of shoplist(); track $index) {
          <ion-item button [detail]="false" [class.current]="entry.shopkey === current()" (click)="chosen.emit(entry)">
            @if (entry.imgthumbUrl) {
              <img slot="start" alt="" [appPicture]="entry.imgthumbUrl" />
            } @else {
              <ion-icon
                slot="start"
                aria-hidden="true"
                name="checkmark-circle"
                [color]="entry.shopkey === current() ? 'danger' : 'medium'"
              />
            }
            <ion-label>{{ entry.shopname }}</ion-label>
            <ion-note slot="end">{{ isOwner(entry.role) ? 'owner' : entry.role }}</ion-note>
          </ion-item>
        }
      }
    </ion-list>
  `,
  styles: `
    ion-list {
      max-width: 440px;
      margin: 0 auto;
      padding: 0;
      border-radius: var(--sv-r);
    }
    [slot='start'] {
      width: 32px;
      height: 32px;
      margin-inline-end: var(--sv-12);
      border-radius: var(--sv-r-s);
      object-fit: cover;
    }
    .current {
      --background: var(--sv-soft);
      font-weight: 750;
    }
  `,
})
export class ShopSelectorComponent {
  readonly shoplist = input.required<ShoplistEntry[]>();
  /**
   * Given apart from the list, so the heading has its text even when no entry matches the current
   * shop.
   */
  readonly shopname = input.required<string>();
  /**
   * Compared with each entry's shopkey to shade the row and, where it has no picture, to colour
   * its icon.
   */
  readonly current = input<string>();
  readonly isOpen = input.required<boolean>();
  readonly toggled = output();
  /**
   * Emitted for the current shop's row too; nothing here filters out a choice that changes
   * nothing.
   */
  readonly chosen = output<ShoplistEntry>();
  /**
   * A template reaches only members of its class, so the imported function is held here.
   */
  protected readonly isOwner = isOwner;
}
