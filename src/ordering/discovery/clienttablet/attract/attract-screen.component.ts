import { Component, computed, inject, input, signal } from '@angular/core';
import { lockClosed } from 'ionicons/icons';
import { useIcons } from '#ui';
import { UiModule } from '#ui/controls';
import { SlidesComponent } from '#ui/slides';
import { bannersOf, slideOptions } from '../banners';
import type { ClienttabletPage } from '../clienttablet.page';
import { KitchenCardComponent } from '../kitchen-card.component';
import { Watermarks } from './watermarks';

useIcons({ lockClosed });

/** Covers the tablet while nobody orders, and while the table is locked. */
@Component({
  selector: 'app-attract-screen',
  imports: [UiModule, KitchenCardComponent, SlidesComponent],
  templateUrl: './attract-screen.component.html',
  styleUrl: './attract-screen.component.scss',
  host: { class: 'sv-dark' },
})
export class AttractScreenComponent {
  readonly page = input.required<ClienttabletPage>();
  private readonly watermarks = inject(Watermarks);

  protected readonly slideOptions_big = slideOptions;
  protected readonly banners = computed(() => {
    const { img, testfeature } = this.page().shop();
    const plain = bannersOf(this.page().options());
    const useWatermark = testfeature?.watermarkClientTablet;
    return useWatermark && img?.url ? this.watermarks.of(plain, img.url) : plain.map(url => signal(url));
  });

  protected get roleLetter() {
    const role = this.page().gv.user?.shopowner;
    return role === 'owner' ? 'O' : role === 'manager' ? 'M' : 'S';
  }
}
