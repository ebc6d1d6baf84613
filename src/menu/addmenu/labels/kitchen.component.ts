import { Component } from '@angular/core';
import { UiModule } from '#ui/controls';
import { EditorSection } from '../section';

/** Each folds until its `open` field of the page is set. */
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

/** Where the item is printed and shown, and what a table has to order with it. */
@Component({
  selector: 'app-editor-kitchen',
  imports: [UiModule],
  templateUrl: './kitchen.component.html',
  styleUrl: './kitchen.component.scss',
  host: { class: 'stack' },
})
export class KitchenComponent extends EditorSection {
  protected get routes() {
    return ROUTES.filter(({ field }) => field !== 'assign_printer' || this.page.isAdmin || this.page.isDeveloper);
  }
}
