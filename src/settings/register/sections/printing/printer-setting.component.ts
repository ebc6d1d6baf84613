import { Component } from '@angular/core';
import { HubParts } from '../../frame/parts';
import { HubSection } from '../section';

@Component({
  selector: 'app-printer-setting',
  imports: [HubParts],
  templateUrl: './printer-setting.component.html',
})
export class PrinterSettingComponent extends HubSection {
  protected get printers() {
    const names = this.page.shopoptions.printer_setting.map(printer => printer.name);
    return names.length ? `Connected Printer: ${names.join(', ')}` : 'No connected printers:';
  }
}
