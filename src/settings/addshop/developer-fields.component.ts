import { Component, input } from '@angular/core';
import { settingsOutline } from 'ionicons/icons';
import { useIcons } from '#ui';
import { UiModule } from '#ui/controls';
import type { AddshopPage } from './addshop.page';
import { MOST_KEYWORDS } from './keywords';

useIcons({ settingsOutline });

/** What only developers set: search keywords, the last order time and the accent colour. */
@Component({
  selector: 'app-developer-fields',
  imports: [UiModule],
  templateUrl: './developer-fields.component.html',
  styleUrl: './developer-fields.component.scss',
})
export class DeveloperFieldsComponent {
  readonly page = input.required<AddshopPage>();
  protected readonly mostKeywords = MOST_KEYWORDS;
}
