import { inject } from '@angular/core';
import { GlobalVarService } from '#app';
import { Database, DeviceStorage } from '#platform';
import { Dialogs, Messages } from '#ui';
import { BoardScreen } from './board-screen';
import { BoardShop } from './feed/board-shop';

/** What most parts of the board use: the screen and the shop, which the page provides, and the app's common services. */
export abstract class BoardPart {
  readonly screen = inject(BoardScreen);
  readonly shop = inject(BoardShop);
  readonly gv = inject(GlobalVarService);
  readonly db = inject(Database);
  readonly storage = inject(DeviceStorage);
  readonly messages = inject(Messages);
  readonly dialogs = inject(Dialogs);
}
