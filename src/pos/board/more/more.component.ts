import { Component, inject, type OnInit } from '@angular/core';
import { IonItemOption } from '@ionic/angular/ion-item-option';
import { IonItemOptions } from '@ionic/angular/ion-item-options';
import { IonItemSliding } from '@ionic/angular/ion-item-sliding';
import {
  calendar,
  clipboard,
  desktop,
  fileTray,
  flash,
  keypad,
  notificationsOff,
  phonePortrait,
  star,
  starOutline,
  sunny,
  tabletLandscape,
  today,
  tv,
} from 'ionicons/icons';
import { deviceKeys, GlobalVarService } from '#app';
import { Database, DeviceStorage } from '#platform';
import { fieldChange, type Shop, shopPath } from '#records';
import { customRefresh, Dialogs, type Inputs, Messages, tellFailure, useIcons } from '#ui';
import { UiModule } from '#ui/controls';
import { starred, type BoardTool, type ToolRow, toolRows, ToolSettings } from './tool-rows';

useIcons({ calendar, clipboard, customRefresh, desktop, fileTray, flash, keypad, notificationsOff });
useIcons({ phonePortrait, star, starOutline, sunny, tabletLandscape, today, tv });

/** The board's tools menu. It closes with the key of the tool that was tapped. */
@Component({
  selector: 'app-more',
  imports: [UiModule, IonItemOption, IonItemOptions, IonItemSliding],
  templateUrl: './more.component.html',
  styleUrl: './more.component.scss',
})
export class MoreComponent extends ToolSettings implements OnInit {
  declare readonly opensWith: Inputs<
    MoreComponent,
    keyof ToolSettings | 'confirmedBooking' | 'needConfirmBooking' | 'hallSetting' | 'favTools',
    'preparingTime'
  >;
  declare readonly closesWith: { val: BoardTool };

  confirmedBooking = 0;
  needConfirmBooking = 0;
  preparingTime: Shop['preparingTime'];
  /** The board's own map, so that it hears of the bell at once. */
  hallSetting: { notiSound?: boolean } = {};
  favTools: NonNullable<Shop['favTools']> = {};
  rows: ToolRow[] = [];

  private readonly gv = inject(GlobalVarService);
  private readonly db = inject(Database);
  private readonly storage = inject(DeviceStorage);
  private readonly messages = inject(Messages);
  private readonly dialogs = inject(Dialogs);

  ngOnInit() {
    this.rows = toolRows(this, !!this.gv.user?.developer);
  }

  submit(key: BoardTool) {
    void this.dialogs.close(this, { val: key === 'autoorderconfirm' && this.autoorderconfirm ? 'autoorderconfirm_off' : key });
  }

  async favorite(key: string, row?: Pick<IonItemSliding, 'close'>) {
    const [before, after] = [this.favTools[key], starred(this.favTools, key)];
    this.favTools = { ...this.favTools, [key]: after };
    void row?.close();
    try {
      await this.db.update(shopPath(this.gv.user?.shopkey ?? ''), fieldChange<Shop>(`favTools.${key}`, after));
    } catch (error) {
      this.favTools = { ...this.favTools, [key]: before };
      tellFailure(this.messages, 'The favourite was not saved.', error);
    }
  }

  async toggleNotiSound() {
    const notiSound = (this.hallSetting.notiSound = this.hallSetting.notiSound === false);
    this.storage.save(deviceKeys.hallSetting, { ...(await this.storage.get(deviceKeys.hallSetting)), notiSound });
  }
}
