/*
 * Backs the kitchen card's template with one piece of marked-up text, while the settings and
 * operations it works with come from the base class.
 */
import { Component } from '@angular/core';
import { rich } from '#ui';
import { HubUiModule } from '../../frame/hub-ui';
import { HubSection } from '../section';

/** The kitchen display and the hall screen. */
@Component({
  selector: 'app-kitchen-screens',
  imports: [HubUiModule],
  templateUrl: './kitchen-screens.component.html',
})
export class KitchenScreensComponent extends HubSection {
  protected readonly skipsConfirm = rich`Orders by <b>Dine-in customer</b> and <b>Staff</b> will be entered as preparing state.`;
}
