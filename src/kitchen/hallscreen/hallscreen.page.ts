import { Component, DestroyRef, type DoCheck, inject } from '@angular/core';
import { cloudOffline, contract, document, expand, options, refresh, settings } from 'ionicons/icons';
import { GlobalVarService } from '#app';
import { Held } from '#platform';
import type { Hall } from '#pos/board';
import { Dialogs, type Inputs, useIcons } from '#ui';
import { UiModule } from '#ui/controls';
import { WorkAreaDirective } from '../work-area/work-area.directive';
import { Dishes } from './dishes';
import { HallRowComponent } from './list/hall-row.component';
import { HallTileComponent } from './list/hall-tile.component';
import { TruncatePipe } from './list/truncate.pipe';
import { SettingEditing } from './setting/editing';
import { HallSettingComponent } from './setting/hall-setting.component';
import { Tiles } from './tiles';

useIcons({ cloudOffline, contract, document, expand, options, refresh, settings });

/** The screen from which staff carry the food out. It lies over the order board, which keeps its lists. */
@Component({
  selector: 'app-hallscreen',
  imports: [UiModule, HallRowComponent, HallSettingComponent, HallTileComponent, TruncatePipe, WorkAreaDirective],
  templateUrl: './hallscreen.page.html',
  styleUrl: './hallscreen.page.scss',
  host: { class: 'sv-dark' },
})
export class HallscreenPage implements DoCheck {
  declare readonly opensWith: Inputs<HallscreenPage, 'parent'>;

  /** Reached by its address, the screen has none. */
  parent?: Hall;

  readonly gv = inject(GlobalVarService);
  private readonly dialogs = inject(Dialogs);
  private readonly held = new Held(inject(DestroyRef));

  readonly dishes = new Dishes(() => this.parent, this.held);
  readonly tiles = new Tiles(this.held);
  readonly editing = new SettingEditing(() => this.parent, this.held);

  get showPax() {
    return !!this.parent?.shop.addorder_option?.useCustomerNo;
  }

  ngDoCheck() {
    if (!this.parent) return;
    this.dishes.rows.follow(this.parent.halldata);
    this.tiles.preparations.follow(this.parent.hallpreparedata);
    this.tiles.calls.follow(this.parent.tablecalldata);
  }

  /** The board is drawn again while this screen slides away. */
  ionViewWillLeave() {
    if (this.parent) this.parent.screen.hidecontent = false;
  }

  close() {
    return this.dialogs.leave(this, '/orderrecords');
  }
}
