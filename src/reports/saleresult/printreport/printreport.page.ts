/*
 * Lets the user switch the printed sections on and off, put them in order and choose how the top
 * sales are listed. The methods change `reportOptions` and `reportOrder` in place, and `layout`
 * pairs the two for saving, closing and printing. Saving writes only what differs from `stored`
 * and then brings `stored` up to date, so the next comparison starts from there. Closing writes
 * nothing: it hands the pair to the opener.
 */
import { Component, DestroyRef, inject, type OnInit } from '@angular/core';
import { IonReorder } from '@ionic/angular/ion-reorder';
import { IonReorderGroup } from '@ionic/angular/ion-reorder-group';
import { GlobalVarService } from '#app';
import { Database, Held } from '#platform';
import { deepCopy, type ReportLayout, type ReportOptions, type ReportSection, type Shop, shopPath } from '#records';
import { askOnce, Dialogs, type Inputs, Messages, tellFailure, useIcons } from '#ui';
import { UiModule } from '#ui/controls';
import { type Dragged, followDrag } from '#ui/editing';
import type { ViewType } from '../rules/dates';
import { dailySections, defaultSections, layoutChanges } from '../rules/layout';
import * as reportIcons from '../screen/icons';

useIcons(reportIcons);

const labels: Record<ReportSection, string> = {
  orderSummary: 'Order Summary',
  startingCash: 'Starting Cash',
  closingCash: 'Closing Cash',
  cashSummary: 'Cash Summary',
  tips: 'Tips Amount',
  topSales: 'Top Sales',
  salesSummary: 'Sales Summary',
  paymentSummary: 'Payment Summary',
};

/**
 * Each value must have at least one character, as its first one is capitalised: 'menu' is shown as
 * 'Menu', while '10' stays as it is.
 */
const choices = <Value extends string>(values: Value[], current: Value) =>
  values.map(value => ({ label: value[0].toUpperCase() + value.slice(1), value, checked: value === current }));

/** Chooses and orders the sections of the shop's own printout. Its opener stores the layout that it closes with. */
@Component({
  selector: 'app-printreport',
  imports: [UiModule, IonReorder, IonReorderGroup],
  templateUrl: './printreport.page.html',
  styleUrl: './printreport.page.scss',
})
export class PrintreportPage implements OnInit {
  declare readonly opensWith: Inputs<PrintreportPage, 'shopkey' | 'stored' | 'reportOptions' | 'reportOrder' | 'viewtype'>;
  declare readonly closesWith: ReportLayout;

  private readonly gv = inject(GlobalVarService);
  private readonly db = inject(Database);
  private readonly messages = inject(Messages);
  private readonly dialogs = inject(Dialogs);
  private readonly held = new Held(inject(DestroyRef));

  shopkey!: string;
  /** What the layout was taken from, with what was saved here since: its opener, too, stores only what differs from it. */
  stored!: Shop;
  reportOptions!: ReportOptions;
  reportOrder!: ReportSection[];
  viewtype!: ViewType;
  /** The rows can be dragged. */
  reorder = false;

  protected readonly labels = labels;

  /**
   * These are the live objects, not copies, so whoever keeps the pair sees later changes to it.
   */
  private get layout(): ReportLayout {
    return { reportOptions: this.reportOptions, reportOrder: this.reportOrder };
  }

  ngOnInit() {
    // A user who is not known yet counts as neither, so the sections are switched on then too. The
    // change stays on the page until the layout is saved or handed back.
    if (!this.gv.user?.admin && !this.gv.user?.developer) for (const section of defaultSections) this.reportOptions[section] = true;
  }

  isLocked(section: ReportSection) {
    // The default sections are decided first, by the user alone; the view matters only to the
    // daily ones. 'startingCash' is locked in a weekly view and free in a daily one.
    return defaultSections.includes(section) ? !this.gv.user?.developer : dailySections.includes(section) && this.viewtype !== 'daily';
  }

  noteOf(section: ReportSection) {
    if (section === 'topSales') return `${this.reportOptions.topSalesType} / ${this.reportOptions.topSalesCount}`;
    return defaultSections.includes(section) ? 'Default' : '';
  }

  async changedOption(section: ReportSection, isOn: boolean) {
    this.reportOptions[section] = isOn;
    // The section is on before the questions come, so dismissing them leaves it on with its former
    // type and count.
    if (section === 'topSales' && isOn) await this.topSalesOpt_type();
  }

  async topSalesOpt_type() {
    const options = choices(['menu', 'category', 'group'], this.reportOptions.topSalesType);
    const question = { header: 'Select Top Sales Type', message: 'Which type do you want to print?', options, ok: 'Next' };
    const type = await askOnce(this.held, 'top sales', () => this.messages.choose(question));
    // The type is only passed along here. Nothing is stored until the count is chosen as well.
    if (type) await this.topSalesOpt_count(type);
  }

  async topSalesOpt_count(topSalesType: ReportOptions['topSalesType']) {
    const options = choices(['3', '5', '10', 'all'], this.reportOptions.topSalesCount);
    const words = { header: `Select Top Sales ${topSalesType} Count`, message: 'How many top sales do you want to print?', ok: 'Confirm' };
    const topSalesCount = await askOnce(this.held, 'top sales', () => this.messages.choose({ ...words, options }));
    // Type and count change together. With 'menu' and 'all' set, choosing 'group' and then
    // dismissing the count leaves 'menu / all'.
    if (topSalesCount) Object.assign(this.reportOptions, { topSales: true, topSalesType, topSalesCount });
  }

  doReorder(drag: Dragged) {
    followDrag(this.reportOrder, drag);
  }

  async saveReportOrder() {
    try {
      // The database comes first: if it refuses, `stored` still holds the old layout, so another
      // attempt finds the same differences, and the rows can still be dragged.
      await this.db.update(shopPath(this.shopkey), layoutChanges(this.stored, this.layout));
      // Without the copy, `stored` would share its options with the page. Every later switch would
      // change both, and `layoutChanges` would find nothing to save.
      Object.assign(this.stored, deepCopy(this.layout));
      this.reorder = false;
    } catch (error) {
      tellFailure(this.messages, 'The layout was not saved.', error);
    }
  }

  close() {
    return this.dialogs.close(this, this.layout);
  }

  /**
   * Hands back the same layout as `close`; the extra argument tells the opener which of the two it
   * was.
   */
  print() {
    return this.dialogs.close(this, this.layout, 'doPrint');
  }
}
