import { Component, computed, inject, Input, signal } from '@angular/core';
import { lockClosed } from 'ionicons/icons';
import { useIcons } from '#ui';
import { UiModule } from '#ui/controls';
import { SlidesComponent } from '#ui/slides';
import type { GuestTable } from '../guest-table';
import { KitchenCardComponent } from '../kitchen-card.component';
import type { Cover } from './cover';
import { Watermarks } from './watermarks';

useIcons({ lockClosed });

/** Covers the tablet while nobody orders, and while the table is locked. */
@Component({
  selector: 'app-attract-screen',
  imports: [UiModule, KitchenCardComponent, SlidesComponent],
  templateUrl: './attract-screen.component.html',
  styleUrl: './attract-screen.component.scss',
  host: { class: 'sv-dark', '[class.fadeout]': 'cover.touchToStartFadeOut', '(click)': 'cover.touchToStartOrder()' },
})
export class AttractScreenComponent {
  @Input({ required: true }) table!: GuestTable;
  @Input({ required: true }) cover!: Cover;
  private readonly watermarks = inject(Watermarks);

  protected readonly banners = computed(() => {
    const { img, testfeature } = this.table.shop();
    const plain = this.cover.banners();
    const useWatermark = testfeature?.watermarkClientTablet;
    return useWatermark && img?.url ? this.watermarks.of(plain, img.url) : plain.map(url => signal(url));
  });

  protected get roleLetter() {
    const role = this.table.gv.user?.shopowner;
    return role === 'owner' ? 'O' : role === 'manager' ? 'M' : 'S';
  }
}
