/*
 * Gives developers actions on the item being edited: adding option sets, copying the item or its
 * category, and showing its data as JSON. They work on the draft in the editor, so unsaved edits
 * are included. Both copy actions need a shop key and do nothing without one.
 */
import { Component, inject, Input } from '@angular/core';
import { GlobalVarService } from '#app';
import { appDataPath, toDate } from '#records';
import { UiModule } from '#ui/controls';
import { MenuCopyService } from '../../copy/menu-copy.service';
import { dropEditorMarks } from '../draft';
import type { OptionSets } from '../options/option-sets';
import { EditorSection } from '../section';

@Component({
  selector: 'app-editor-developer-tools',
  imports: [UiModule],
  templateUrl: './developer-tools.component.html',
  styles: '.row { flex-wrap: wrap } .grow { min-width: 9rem }',
  host: { class: 'stack' },
})
export class DeveloperToolsComponent extends EditorSection {
  @Input({ required: true }) optionSets!: OptionSets;

  private readonly gv = inject(GlobalVarService);
  private readonly copies = inject(MenuCopyService);

  protected get savedAt() {
    return toDate(this.menu.lastUpdated?.servertime);
  }

  protected async addoptionSelect() {
    const { optionSets } = this;
    // The options carry functions as their values, so nothing is added until the dialog has
    // returned one; without a choice there is nothing to call.
    const add = await this.messages.choose<() => unknown>({
      header: 'Select Option Type',
      options: [
        { label: 'New Option', value: () => optionSets.addoption(), checked: true },
        { label: 'New Day Option', value: () => optionSets.adddailyoption() },
        { label: 'Copy option from others', value: () => optionSets.copyfromothers() },
        { label: 'Copy linked option from others', value: () => optionSets.copyfromothers(true) },
      ],
      ok: 'Select',
    });
    await add?.();
  }

  protected async downexcel() {
    try {
      const data = await this.db.get(appDataPath);
      // A document without the address leads to the toast, as does a failed read. If there is no
      // document, nothing is shown.
      if (data?.bulkupdate_excel_url) console.log(`url = ${data.bulkupdate_excel_url}`);
      else if (data) this.messages.toast('Failed to download');
    } catch {
      this.messages.toast('Failed to download');
    }
  }

  /** Only on this device, and only until the user's document changes next. */
  protected switchOffRight(right: 'admin' | 'developer') {
    if (this.gv.user) this.gv.user[right] = false;
  }

  /** The item as the editor holds it, saved or not. */
  protected async copyto() {
    // Fields of the record win over the draft's; those it leaves out stay as the draft has them.
    const copy = { ...this.menu, ...this.editing.record() };
    // Deletes from the new top-level object only, so the item in the editor keeps its previous
    // prices.
    dropEditorMarks(copy);
    if (this.shop.shopkey) await this.copies.copyto(copy, this.shop.shopkey);
  }

  protected async copytocategory() {
    if (this.shop.shopkey) await this.copies.copytocategory(this.menu.category, this.shop.shopkey);
  }

  protected dataCheck() {
    console.log(this.asJson);
  }

  protected async dataCheck_alert() {
    const field = { type: 'textarea', value: this.asJson } as const;
    await this.messages.prompt({ header: 'menu data', field, cancel: false, cssClass: 'wide textarea_size3' });
  }

  /**
   * Undefined fields are missing from this text, while null ones appear.
   */
  private get asJson() {
    return JSON.stringify(this.menu, null, 2);
  }
}
