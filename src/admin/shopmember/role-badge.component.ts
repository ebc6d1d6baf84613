import { ChangeDetectionStrategy, Component, computed, input } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import type { ShopRole } from '#records';
import { useIcons } from '#ui';
import * as adminIcons from '../icons';

useIcons(adminIcons);

const BADGES = {
  owner: { icon: 'diamond', color: 'danger' },
  manager: { icon: 'ribbon', color: 'primary' },
  staff: { icon: 'person', color: 'medium' },
};

@Component({
  selector: 'app-role-badge',
  imports: [IonIcon],
  changeDetection: ChangeDetectionStrategy.OnPush,
  template: '<ion-icon aria-hidden="true" [name]="badge().icon" />',
  host: { role: 'img', '[attr.aria-label]': 'of()', '[class]': '"ion-color-" + badge().color' },
  styles: `
    :host {
      display: grid;
      flex: none;
      place-items: center;
      width: 1.75rem;
      height: 1.75rem;
      border-radius: 50%;
      color: var(--ion-color-contrast);
      background: var(--ion-color-base);
    }
  `,
})
export class RoleBadgeComponent {
  readonly of = input.required<ShopRole>();
  readonly badge = computed(() => BADGES[this.of()]);
}
