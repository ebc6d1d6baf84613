import { DestroyRef, inject, Injectable } from '@angular/core';
import { DeviceStorage, Held } from '#platform';
import { deviceKeys } from '../device-keys';
import { GlobalVarService } from '../global-var.service';
import { FONT_SIZES } from './view-steps';

/** The size of the document's root font, which every size in rem follows. */
@Injectable({ providedIn: 'root' })
export class FontSize {
  private readonly gv = inject(GlobalVarService);
  private readonly storage = inject(DeviceStorage);
  private readonly held = new Held(inject(DestroyRef));
  px = FONT_SIZES[0];

  async restore() {
    // A level that waits to be stored is newer than the stored one.
    if (this.held.has('tryfontsave')) return;
    const [size, level] = await Promise.all([this.storage.get(deviceKeys.fontSize), this.storage.get(deviceKeys.fontLevel)]);
    this.set(size || FONT_SIZES[0], level || 1);
  }

  step() {
    if (!FONT_SIZES.includes(this.px)) return;
    this.choose(((FONT_SIZES.indexOf(this.px) + 1) % FONT_SIZES.length) + 1);
  }

  /** From 1 to 4. */
  choose(level: number) {
    this.set(FONT_SIZES[level - 1], level);
    this.held.after('tryfontsave', 3000, () => {
      this.storage.save(deviceKeys.fontSize, this.px);
      this.storage.save(deviceKeys.fontLevel, this.gv.fontlevel);
    });
  }

  private set(px: number, level: number) {
    this.px = px;
    this.gv.fontlevel = level;
    globalThis.document?.documentElement.style.setProperty('font-size', `${px}px`);
  }
}
