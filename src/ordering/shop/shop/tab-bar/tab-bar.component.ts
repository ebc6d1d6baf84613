import { ChangeDetectionStrategy, Component, input, output } from '@angular/core';
import { IonBadge } from '@ionic/angular/ion-badge';
import { IonIcon } from '@ionic/angular/ion-icon';
import type { ShopTab } from '../shop-state';

@Component({
  selector: 'app-shop-tab-bar',
  imports: [IonBadge, IonIcon],
  changeDetection: ChangeDetectionStrategy.OnPush,
  host: { role: 'tablist' },
  styleUrl: './tab-bar.component.scss',
  template: `
    @for (tab of tabs; track tab.name) {
      @let on = tab.name === active();
      <button role="tab" [class.on]="on" [attr.aria-selected]="on" (click)="chosen.emit(tab.name)">
        <!-- Both are fetched at once: later there may be no connection. -->
        <ion-icon aria-hidden="true" [icon]="tab.filled" [hidden]="!on" />
        <ion-icon aria-hidden="true" [icon]="tab.outline" [hidden]="on" />
        {{ tab.label }}
        @if (tab.name === 'review' && reviewCount() > 0) {
          <ion-badge color="medium">{{ reviewCount() }}</ion-badge>
        }
      </button>
    }
  `,
})
export class ShopTabBarComponent {
  readonly active = input.required<ShopTab>();
  readonly reviewCount = input(0);
  readonly chosen = output<ShopTab>();

  protected readonly tabs = [
    { name: 'menu', label: 'Menu', filled: '/assets/icon/menu_filled.svg', outline: '/assets/icon/menu_outline.svg' },
    { name: 'info', label: 'Info', filled: 'storefront', outline: 'storefront-outline' },
    { name: 'review', label: 'Review', filled: 'star', outline: 'star-outline' },
  ] as const;
}
