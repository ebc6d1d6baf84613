import { Component, Input } from '@angular/core';
import { deepCopy } from '#records';
import { UiModule } from '#ui/controls';
import { EditorSection } from '../section';
import type { Choices } from './choices';
import type { OptionSets } from './option-sets';
import { OptionSetEditorComponent } from './option-set-editor.component';

/** The item's option sets, the ways to add one, and its common options. */
@Component({
  selector: 'app-editor-options',
  imports: [UiModule, OptionSetEditorComponent],
  templateUrl: './options.component.html',
  styleUrl: './options.component.scss',
  host: { class: 'stack' },
})
export class OptionsComponent extends EditorSection {
  @Input({ required: true }) optionSets!: OptionSets;
  @Input({ required: true }) choices!: Choices;

  protected get hasActiveCommonOption() {
    return this.menu.commonOptions?.some(option => option.active);
  }

  protected toggleCommonOptions() {
    const offered = deepCopy(this.shop.commonOptions ?? []).map(option => ({ ...option, active: false }));
    this.menu.commonOptions = this.menu.commonOptions?.length ? [] : offered;
  }
}
