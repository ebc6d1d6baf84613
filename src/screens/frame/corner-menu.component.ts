import { ChangeDetectionStrategy, Component, input, output, signal } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonSpinner } from '@ionic/angular/ion-spinner';
import { close, ellipsisHorizontal, home, refresh } from 'ionicons/icons';
import { useIcons } from '#ui';

useIcons({ close, ellipsisHorizontal, home, refresh });

/** The staff's faint button on a screen that faces customers. Its content is the row that opens upwards: plain `<button>`s. */
@Component({
  selector: 'app-corner-menu',
  imports: [IonIcon, IonSpinner],
  changeDetection: ChangeDetectionStrategy.OnPush,
  host: { '[class.open]': 'isOpen()' },
  template: `
    <div class="upwards" [hidden]="!isOpen()"><ng-content /></div>
    <div class="sideways">
      <button class="opener" aria-label="Screen menu" [attr.aria-expanded]="isOpen()" (click)="isOpen.set(!isOpen())">
        @if (busy()) {
          <ion-spinner />
        } @else {
          <ion-icon [name]="isOpen() ? 'close' : 'ellipsis-horizontal'" aria-hidden="true" />
        }
      </button>
      @if (isOpen()) {
        <button aria-label="Home" (click)="isOpen.set(false); home.emit()"><ion-icon name="home" aria-hidden="true" /></button>
        <button aria-label="Refresh" (click)="isOpen.set(false); refresh.emit()"><ion-icon name="refresh" aria-hidden="true" /></button>
      }
    </div>
  `,
  styleUrl: './corner-menu.component.scss',
})
export class CornerMenuComponent {
  readonly busy = input(false);
  readonly home = output();
  readonly refresh = output();
  protected readonly isOpen = signal(false);
}
