import { Component, DestroyRef, inject } from '@angular/core';
import { GlobalVarService } from '#app';
import { Held } from '#platform';
import { getTextColorLight, type ServiceType } from '#records';
import { askOnce, Dialogs, type Inputs, Messages } from '#ui';
import { UiModule } from '#ui/controls';
import type { KitchenOptions, Switch } from './options';

interface Row {
  name: Switch;
  label: string;
  help?: string[];
  /** Cannot be changed while that switch is off. */
  needs?: Switch;
}

interface Section {
  title: string;
  rows: Row[];
  forDevelopers: Row[];
}

const docketControl: Section = {
  title: 'Docket Control',
  rows: [
    { name: 'doubleTap', label: 'Double tap header' },
    { name: 'menuTap', label: 'Tap menu item to change state' },
    { name: 'doubleTapItem', label: 'Double tap item', help: ['First touch to prepare', 'Second touch to ready'], needs: 'menuTap' },
    { name: 'fromTopToBottom', label: 'Stack from left and Top to Bottom' },
    { name: 'showDupItemCount', label: 'Display Duplicate Item Count' },
  ],
  forDevelopers: [
    { name: 'separateDocketPrint', label: 'Docket Print when Item Ready' },
    { name: 'separateBar', label: 'Separate Bar for every 10 orders (WIP)' },
    { name: 'showpax', label: 'Display Pax' },
    { name: 'paidBar', label: 'Paid Bar on header (WIP)' },
    { name: 'leftRightArrow', label: 'Left-Right Arrow' },
    { name: 'categoryordering', label: 'Sort by Category' },
    { name: 'categorylabel', label: 'Category Divider', needs: 'categoryordering' },
    { name: 'manualReloadButton', label: 'Manual Reload Button' },
  ],
};

const itemControl: Section = {
  title: 'Item Control',
  rows: [{ name: 'itemshowtime', label: 'Display time' }],
  forDevelopers: [{ name: 'fullCoveredColor', label: 'Full Covered Colour', help: ['(dev)'] }],
};

const common: Section = {
  title: 'Common Option',
  rows: [
    { name: 'showOrgName', label: 'Display kitchen name with original name' },
    { name: 'itemshowimage', label: 'Display menu image' },
    { name: 'kdssound', label: 'Play Sound' },
    { name: 'optLabelType', label: 'Option label type' },
  ],
  forDevelopers: [{ name: 'headerColor', label: 'Header Color by OrderType' }],
};

/** The kitchen display's options, which hold for every station of the shop. */
@Component({
  selector: 'app-setting',
  imports: [UiModule],
  templateUrl: './setting.component.html',
  styleUrl: './setting.component.scss',
})
export class SettingComponent {
  declare readonly opensWith: Inputs<SettingComponent, 'options'>;
  declare readonly closesWith: KitchenOptions;

  options!: KitchenOptions;
  readonly gv = inject(GlobalVarService);
  readonly developer = !!this.gv.user?.developer;
  readonly docketControl = docketControl;
  readonly isDark = getTextColorLight;
  readonly tiles: { type: ServiceType; label: string }[] = [
    { type: 'takeaway', label: 'Takeaway' },
    { type: 'dinein', label: 'Dine' },
    { type: 'delivery', label: 'Delivery' },
  ];
  private readonly dialogs = inject(Dialogs);
  private readonly messages = inject(Messages);
  private readonly held = new Held(inject(DestroyRef));

  get sections() {
    return [this.options.itemcontrol ? itemControl : docketControl, common];
  }

  /** Anybody may switch the full colour off again. */
  furtherRows({ forDevelopers }: Section) {
    return forDevelopers.filter(({ name }) => this.developer || (name === 'fullCoveredColor' && this.options.fullCoveredColor));
  }

  isOn({ name }: Row) {
    return this.options[name];
  }

  isLocked({ needs }: Row) {
    return !!needs && !this.options[needs];
  }

  set(name: Switch, on: boolean) {
    this.options = { ...this.options, [name]: on };
  }

  modechanged(mode: unknown) {
    this.set('itemcontrol', mode !== 'docketcontrol');
  }

  async changeDocketWidthLevel() {
    const levels = [0, 1, 2, 3].map(value => ({ text: value ? String(value) : 'Default', value }));
    const level = await askOnce(this.held, 'width', () =>
      this.messages.sheet({ header: 'Docket width level', buttons: [...levels, 'Cancel'] }),
    );
    if (typeof level === 'number') this.options = { ...this.options, docketWidthLevel: level };
  }

  setHeaderColor(type: ServiceType, color: string) {
    this.options = { ...this.options, headerColorOrdertype: { ...this.options.headerColorOrdertype, [type]: color } };
  }

  clearHeaderColor(type: ServiceType) {
    this.setHeaderColor(type, '');
  }

  save() {
    return this.dialogs.close(this, this.options, 'save');
  }

  close() {
    return this.dialogs.close(this);
  }
}
