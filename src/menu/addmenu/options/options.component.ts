import { Component } from '@angular/core';
import { UiModule } from '#ui/controls';
import { EditorSection } from '../section';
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
  protected get hasActiveCommonOption() {
    return this.menu.commonOptions?.some(option => option.active);
  }
}
