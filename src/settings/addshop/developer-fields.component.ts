import { Component, Input } from '@angular/core';
import { settingsOutline } from 'ionicons/icons';
import { useIcons } from '#ui';
import { UiModule } from '#ui/controls';
import type { ShopDetails } from './details';
import type { EditedShop } from './edited-shop';
import type { HoursEditing } from './hours-editing';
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
  @Input({ required: true }) shop!: EditedShop;
  @Input({ required: true }) details!: ShopDetails;
  @Input({ required: true }) hours!: HoursEditing;
  protected readonly mostKeywords = MOST_KEYWORDS;
}
