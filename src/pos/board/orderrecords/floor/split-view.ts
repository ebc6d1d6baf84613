import { deviceKeys } from '#app';
import { type StorageKey } from '#platform';
import { BoardPart } from '../board-part';
import { docketColumns, limitedWidth, SPLIT_VIEW_FROM } from './rules/widths';

const panelSizes: StorageKey<{ shopkey: string; panelwidth: number }[]> = { name: 'panelsize_table' };

/** On a narrower screen there is no room for split view, and on a wider one no reason to do without. */
const SPLIT_CHOICE = { above: 740, below: 1400 };

/** Floor and dockets side by side, and the room that each gets. */
export class SplitView extends BoardPart {
  splitview = false;
  /** The kind of shop and the window's width that last decided on split view. */
  splitviewFor?: string;
  /** Px; 0 until staff have adjusted it. */
  panelwidth = 0;
  docketcol = 1;
  /** The side menu's choice; 0 for as many as fit. */
  docketColumns = 0;
  /** Px by which the split view's list is scrolled. */
  scrollable_content_scrolled = 0;

  /** The table panel stands beside the dockets. */
  get isSplit() {
    return this.splitview && this.shop.POSTYPE === 'table';
  }

  /** Staff may switch split view on and off. */
  get showSplitview() {
    return this.shop.POSTYPE === 'table' && this.screen.devWidth > SPLIT_CHOICE.above && this.screen.devWidth < SPLIT_CHOICE.below;
  }

  logScrolling({ target }: Event) {
    this.scrollable_content_scrolled = this.isSplit ? (target as HTMLElement).scrollTop : 0;
  }

  /** Decides anew for another width or kind of shop. Until then, a choice made by hand holds. */
  deviceWidthFunc() {
    const decidedFor = `${this.shop.POSTYPE} ${this.screen.devWidth}`;
    if (this.splitviewFor === decidedFor) return;
    this.splitviewFor = decidedFor;
    this.splitview = this.shop.POSTYPE === 'table' && this.screen.devWidth > SPLIT_VIEW_FROM;
  }

  fitToWindow() {
    this.screen.measure();
    this.deviceWidthFunc();
    void this.docketCol_control();
  }

  /** The other pages of the till follow the stored choice. */
  splitviewFunc() {
    this.splitview = !this.splitview;
    this.storage.save('splitview', this.splitview);
  }

  resizer(width: number) {
    this.panelwidth = limitedWidth(Math.round(width), this.screen.devWidth);
  }

  private async storedSizes() {
    const sizes = await this.storage.get(panelSizes);
    return Array.isArray(sizes) ? sizes : [];
  }

  async restorePanelwidth() {
    this.panelwidth = (await this.storedSizes()).find(size => size.shopkey === this.shop.shopkey)?.panelwidth ?? 0;
    await this.docketCol_control();
  }

  async savePanelsize_table() {
    const own = { shopkey: this.shop.shopkey, panelwidth: this.panelwidth };
    const others = (await this.storedSizes()).filter(size => size.shopkey !== own.shopkey);
    this.storage.save(panelSizes, [...others, own]);
    await this.docketCol_control();
  }

  async resetPanelwidth() {
    this.panelwidth = 0;
    await this.savePanelsize_table();
    this.screen.presentToast('Reset adjusted size');
  }

  private async docketCol_control() {
    this.docketcol = docketColumns(await this.storage.get(deviceKeys.docketColumns), {
      splitview: this.splitview,
      panelwidth: this.panelwidth,
      devWidth: this.screen.devWidth,
    });
  }
}
