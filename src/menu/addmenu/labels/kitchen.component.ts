import { Component, inject } from '@angular/core';
import { GlobalVarService } from '#app';
import { UiModule } from '#ui/controls';
import { EditorSection } from '../section';

/** The item's comma lists of printers and kitchen stations. Each folds until its `open` field is set. */
const ROUTES = [
  {
    field: 'exp_print',
    open: 'expPrintToggle',
    icon: 'print',
    title: 'Except Print',
    label: ['Printer name to', 'except printing'],
    names: 'printer_setting',
  },
  {
    field: 'exp_kds',
    open: 'expKDSToggle',
    icon: 'restaurant',
    title: 'Except Kitchen',
    label: ['Kitchen name to', 'hide on KDS'],
    names: 'kitchenList',
  },
  {
    field: 'assign_printer',
    open: 'assignPrinterToggle',
    icon: 'print',
    title: 'Assign Printer',
    label: ['Assign a printer', 'regardless category'],
    names: 'printer_setting',
  },
] as const;

const removeComma = (text: string) => text.replace(/^[, ]+|[, ]+$/g, '');

/** Where the item is printed and shown, and what a table has to order with it. */
@Component({
  selector: 'app-editor-kitchen',
  imports: [UiModule],
  templateUrl: './kitchen.component.html',
  styleUrl: './kitchen.component.scss',
  host: { class: 'stack' },
})
export class KitchenComponent extends EditorSection {
  protected readonly gv = inject(GlobalVarService);

  protected expPrintToggle = false;
  protected expKDSToggle = false;
  protected assignPrinterToggle = false;

  protected get routes() {
    return ROUTES.filter(({ field }) => field !== 'assign_printer' || this.shop.isAdmin || this.shop.isDeveloper);
  }

  /** Adds the name to the comma list, or takes it out. */
  addQuickString(field: (typeof ROUTES)[number]['field'], name: string) {
    const names = this.menu[field]?.split(',') ?? [];
    this.menu[field] = removeComma((names.includes(name) ? names.toSpliced(names.indexOf(name), 1) : [...names, name]).join(','));
  }

  protected async individualHallScreen() {
    const picked = await this.messages.sheet({
      header: 'Hall Screen',
      buttons: [{ text: 'Priority *', value: 'priority' }, { text: 'ON', value: true }, { text: 'OFF', value: false }, 'Cancel'],
    });
    if (picked !== undefined && picked !== 'Cancel') this.menu.mustHallScreen = picked;
  }
}
