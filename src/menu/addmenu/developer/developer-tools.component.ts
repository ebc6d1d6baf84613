import { Component } from '@angular/core';
import { toDate } from '#records';
import { UiModule } from '#ui/controls';
import { EditorSection } from '../section';

@Component({
  selector: 'app-editor-developer-tools',
  imports: [UiModule],
  templateUrl: './developer-tools.component.html',
  styles: '.row { flex-wrap: wrap } .grow { min-width: 9rem }',
  host: { class: 'stack' },
})
export class DeveloperToolsComponent extends EditorSection {
  protected get savedAt() {
    return toDate(this.menu.lastUpdated?.servertime);
  }
}
