import { Component } from '@angular/core';
import { UiModule } from '#ui/controls';
import { SignageEditor } from '../signage/signage-editor';
import { countMark } from '../tv/tv-editor';

@Component({
  selector: 'app-tv-signage',
  imports: [UiModule],
  templateUrl: './signage-section.component.html',
  styleUrl: './sections.scss',
})
export class SignageSectionComponent extends SignageEditor {
  protected readonly countMark = countMark;
}
