import { DatePipe } from '@angular/common';
import { Component, EventEmitter, inject, Injector, Input, Output } from '@angular/core';
import type { ShopRole } from '#records';
import type { AppComponent } from '../app.component';
import { GlobalVarService } from '../global-var.service';
import { type DeveloperTools, loadDeveloperTools } from './developer-tools';

type Tool = { title: string; url: string } | { title: string; run(tools: DeveloperTools): unknown };

/** The drawer's block for administrators and developers. Nobody else loads it. */
@Component({
  selector: 'app-developer-menu',
  imports: [DatePipe],
  templateUrl: './developer-menu.component.html',
  styleUrls: ['./rows.scss', './developer-menu.component.scss'],
})
export class DeveloperMenuComponent {
  @Input({ required: true }) app!: AppComponent;
  @Output() readonly open = new EventEmitter<string>();

  readonly gv = inject(GlobalVarService);
  private readonly injector = inject(Injector);
  readonly roles: { role: ShopRole; title: string }[] = [
    { role: 'owner', title: 'Owner' },
    { role: 'manager', title: 'Manager' },
    { role: 'staff', title: 'Staff' },
  ];

  readonly tools: Tool[] = [
    { title: 'Copy Shop', run: tools => tools.copyShop() },
    { title: 'menu image ref cleaner', run: tools => tools.menuImageRefCleaner() },
    { title: 'AppPay check', url: '/apppaidchk' },
    { title: 'Dup-Cat check', run: tools => tools.dupcatCheck(true) },
    { title: 'Now Surcharging', run: tools => tools.surchargeAppliedShop() },
    { title: 'SRCHByDay w Today', run: tools => tools.surchargeAppliedShopByDay() },
    { title: 'SRCHByDay w/o Today', run: tools => tools.noSurchargeShopByDay() },
    { title: 'Check TaleOrderPayMode', run: tools => tools.check_tableOrderPayMode() },
    { title: 'Check Number of Tables', run: tools => tools.check_noOfTables(false) },
    { title: 'Menu Setting', url: '/menusetting' },
  ];

  get kilobytes() {
    return (this.app.totalStorage / 1024).toFixed(1);
  }

  async choose(tool: Tool) {
    if ('url' in tool) return this.open.emit(tool.url);
    try {
      await tool.run(this.injector.get(await this.injector.get(loadDeveloperTools)()));
    } catch (error) {
      console.warn(`"${tool.title}" failed.`, error);
      this.app.presentToast(`"${tool.title}" could not be run.`, undefined, 'danger');
    }
  }
}
