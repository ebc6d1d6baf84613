import { ChangeDetectionStrategy, Component, computed, input, signal } from '@angular/core';
import { storedPicture } from '#platform/files';
import type { Shop } from '#records';

const DEFAULT_BACKGROUND = '/assets/img/cv_bg1.gif';

/** The shop's card on a picture. It steps into the corner for a picture of the shop's own. */
@Component({
  selector: 'app-standby',
  template: `
    <img class="background" alt="" [src]="picture()" (error)="missing.set(background())" />
    @if (shop(); as shop) {
      <div class="card" [class.small]="hasOwnPicture()">
        @if (stored(shop.img?.url); as logo) {
          <img #face alt="" [src]="logo" (load)="face.hidden = false" (error)="face.hidden = true" />
        }
        <div>
          <h1>{{ shop.name }}</h1>
          <p>{{ shop.shortinfo }}</p>
        </div>
      </div>
    }
  `,
  styleUrl: './standby.component.scss',
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class StandbyComponent {
  readonly shop = input.required<Shop | null>();
  readonly background = input.required<string>();

  protected readonly stored = storedPicture;
  /** A background that did not load. */
  protected readonly missing = signal('');
  protected readonly hasOwnPicture = computed(() => !!this.background() && this.background() !== this.missing());
  protected readonly picture = computed(() => (this.hasOwnPicture() ? this.background() : DEFAULT_BACKGROUND));
}
