/*
 * Shows the printer settings; the actions behind them belong to the `printing` object from the
 * parent.
 */
import { Component, Input } from '@angular/core';
import { HubUiModule } from '../../frame/hub-ui';
import { HubSection } from '../section';
import type { Printing } from './printing';

@Component({
  selector: 'app-printer-setting',
  imports: [HubUiModule],
  templateUrl: './printer-setting.component.html',
})
export class PrinterSettingComponent extends HubSection {
  @Input({ required: true }) printing!: Printing;

  /**
   * The names are joined in stored order, as in "Connected Printer: Bar, Kitchen".
   */
  protected get printers() {
    const names = this.settings.shopoptions.printer_setting.map(printer => printer.name);
    return names.length ? `Connected Printer: ${names.join(', ')}` : 'No connected printers:';
  }
}
