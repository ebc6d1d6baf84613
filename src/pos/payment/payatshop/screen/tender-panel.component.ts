import { Component, input } from '@angular/core';
import { dueOn } from '#records/bills';
import { UiModule } from '#ui/controls';
import type { PayatshopPage } from '../payatshop.page';
import { inCoins } from '../rules/cash';
import { offersDrawer } from './controls';
import { MatchCount } from './pipes';
import { compact } from './wording';

/** Takes the money for a sub-bill that is not paid yet. */
@Component({
  selector: 'app-tender-panel',
  imports: [UiModule, MatchCount],
  templateUrl: './tender-panel.component.html',
  styleUrl: './tender-panel.component.scss',
})
export class TenderPanelComponent {
  readonly page = input.required<PayatshopPage>();
  protected readonly note = [100, 50, 20, 10, 5];
  protected readonly coin = [2, 1, 0.5, 0.2, 0.1, 0.05];
  protected readonly numkeys = [
    ['1', '2', '3', '4', '5'],
    ['6', '7', '8', '9', '0'],
  ];
  protected readonly compact = compact;
  protected readonly offersDrawer = offersDrawer;
  protected isTyping = false;

  protected get due() {
    return dueOn(this.page().bill);
  }

  /** Negative while money is still owed. */
  protected get change() {
    return inCoins(this.page().cash - this.due);
  }

  protected get pad() {
    return this.page().POS_options.cashpad ?? 'cashselect';
  }

  protected coinLabel(value: number) {
    return value >= 1 ? `$${value}` : `¢${Math.round(value * 100)}`;
  }

  protected press(key: string) {
    if (this.pad === 'dollarinput') this.page().numberclick_res(key);
    else this.page().numberclick(key);
  }

  protected focusReceived() {
    this.isTyping = true;
    this.page().draweropened = false;
  }

  protected leaveField() {
    this.isTyping = false;
    this.page().doneReceived();
  }
}
