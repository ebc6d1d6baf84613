import { inject } from '@angular/core';
import { Platform } from '@ionic/angular/platform';
import { deviceKeys } from '#app';
import { DeviceStorage, type Held } from '#platform';
import { Messages, type ToastOptions } from '#ui';
import type { EntryShop } from './entry-shop';
import { entryKeys } from './opening';

/** Widths in px from which two panels are shown: when the screen opens, and when the window is changed afterwards. */
const SPLIT_AT_OPENING = 1000;
const SPLIT_AFTER_RESIZE = 740;
const NARROWEST_PANEL = 375;
/** A panel that is dragged this near to its narrowest takes that width. */
const SNAP = 5;

/** How menu and cart share the screen, as staff like it on this device. */
export class EntryScreen {
  private readonly platform = inject(Platform);
  private readonly storage = inject(DeviceStorage);
  private readonly messages = inject(Messages);

  /** The panel in view, where only one fits. */
  activatedView: '' | 'menu' | 'cart' = '';
  /** Menu and cart stand side by side; null leaves that to the screen's width. */
  splitview: boolean | null = null;
  /** The cards show large pictures. */
  viewmode: 'image' | null = null;
  columns = 4;
  devWidth = 0;
  /** Of the menu panel, in px; 0 leaves it to the layout. */
  panelwidth = 0;
  grabbing = false;

  constructor(
    readonly held: Held,
    private readonly shop: EntryShop,
  ) {}

  async open() {
    this.deviceWidthFunc();
    this.held.open('resize', () => this.platform.resize.subscribe(() => this.platformResize()));
    const [columns, sizes, size] = await Promise.all([
      this.storage.get(entryKeys.columns),
      this.storage.get(entryKeys.panelsizes),
      this.storage.get(deviceKeys.panelsize_menu),
    ]);
    this.columns = columns ?? this.columns;
    this.panelwidth = sizes?.find(({ shopkey }) => shopkey === this.shop.shopkey)?.panelwidth ?? size ?? 0;
  }

  /** The cards are large enough for words in place of initials. */
  get showsWords() {
    return !!this.viewmode && !!this.splitview;
  }

  presentToast(message: string, duration = 2500, position: ToastOptions['position'] = 'bottom', color = 'dark') {
    this.messages.toast(message, { duration, position, color });
  }

  deviceWidthFunc() {
    this.devWidth = this.platform.width();
    if (this.splitview === null) {
      this.splitview = this.shop.hasTill && this.devWidth >= SPLIT_AT_OPENING;
      this.storage.save(entryKeys.splitview, this.splitview);
    }
    this.activatedView = this.splitview ? '' : this.activatedView || 'menu';
  }

  /** A keyboard that comes up changes only the height, and must not rearrange the screen. */
  platformResize() {
    const width = this.platform.width();
    if (width === this.devWidth) return;
    this.panelwidth = 0;
    this.splitview = this.shop.hasTill && width >= SPLIT_AFTER_RESIZE;
    this.deviceWidthFunc();
  }

  switchViewmode() {
    this.viewmode = this.viewmode ? null : 'image';
    this.storage.save(entryKeys.viewmode, this.viewmode);
    if (!this.viewmode) return;
    this.panelwidth = 0;
    void this.savePanelsize_addorder();
  }

  async customColumns() {
    const counts = [4, 5, 6].map(value => ({ text: value === 4 ? 'Default 4' : String(value), value }));
    const columns = await this.messages.sheet({ header: 'Columns', cssClass: 'servoraTheme', buttons: [...counts, 'Cancel'] });
    if (typeof columns === 'number') this.storage.save(entryKeys.columns, (this.columns = columns));
  }

  resizer(x: number) {
    this.panelwidth = fittedPanel(x, this.devWidth);
  }

  resize_mousedown({ target, pointerId }: PointerEvent) {
    (target as Element).setPointerCapture(pointerId);
    this.grabbing = true;
  }

  resize_mousemove({ clientX }: PointerEvent) {
    if (this.grabbing) this.resizer(clientX);
  }

  resize_mouseup() {
    this.grabbing = false;
    return this.savePanelsize_addorder();
  }

  resetPanelwidth() {
    this.panelwidth = 0;
    this.presentToast('Reset adjusted size');
    return this.savePanelsize_addorder();
  }

  async savePanelsize_addorder() {
    const { shopkey } = this.shop;
    const { panelwidth } = this;
    const others = (await this.storage.get(entryKeys.panelsizes))?.filter(entry => entry.shopkey !== shopkey) ?? [];
    this.storage.save(entryKeys.panelsizes, [...others, { shopkey, panelwidth }]);
  }
}

export function fittedPanel(width: number, devWidth: number): number {
  if (width <= NARROWEST_PANEL + SNAP) return NARROWEST_PANEL;
  return width > devWidth - NARROWEST_PANEL + SNAP ? devWidth - NARROWEST_PANEL : width;
}
