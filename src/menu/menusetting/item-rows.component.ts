import { ChangeDetectionStrategy, Component, input } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { settingsOutline } from 'ionicons/icons';
import { type MenuItem, optionSetTitle } from '#records';
import { PictureDirective, PricePipe, useIcons } from '#ui';
import type { ItemDialogs } from './item-dialogs';

useIcons({ settingsOutline });

/** One item with its option sets and choices. It is drawn again only when the item changes. */
@Component({
  selector: 'app-item-rows',
  imports: [IonIcon, PictureDirective, PricePipe],
  changeDetection: ChangeDetectionStrategy.OnPush,
  templateUrl: './item-rows.component.html',
  styleUrl: './item-rows.component.scss',
})
export class ItemRowsComponent {
  readonly dialogs = input.required<ItemDialogs>();
  readonly item = input.required<MenuItem>();
  readonly number = input.required<number>();
  readonly optionSetTitle = optionSetTitle;
  /** One item with nonsense in a list must not empty the rows of all that follow. */
  readonly listIn = <Entry>(stored: Entry[] | null | undefined) => (Array.isArray(stored) ? stored : []);
}
