/*
 * Shows the "POS Setting" part. Shop-wide choices go through the `counter` that the parent hands
 * in, and those of this device through a `Terminal` that the component makes for itself.
 */
import { Component, inject, Input } from '@angular/core';
import { NavController } from '@ionic/angular/nav-controller';
import { GlobalVarService } from '#app';
import { rich } from '#ui';
import { HubUiModule } from '../../frame/hub-ui';
import { HubView } from '../../frame/hub-view';
import { HubSection } from '../section';
import type { Counter } from './counter';
import { Terminal } from './terminal';

const UNPAID_HELP = 'Indicate that tables require payment by displaying';
const unpaidMarks = {
  outline: { label: 'Outline', help: rich`${UNPAID_HELP} <em>outline.</em>` },
  underline: { label: 'Underline', help: rich`${UNPAID_HELP} <em>underline.</em>` },
  off: { label: 'Off', help: `${UNPAID_HELP} outline or underline.` },
};

/** The kind of till, this device's card terminal, and switches that hold for every kind. */
@Component({
  selector: 'app-pos-setting',
  imports: [HubUiModule],
  templateUrl: './pos-setting.component.html',
  styleUrl: './pos-setting.component.scss',
})
export class PosSettingComponent extends HubSection {
  @Input({ required: true }) counter!: Counter;
  /**
   * Must be made while the component is being constructed, as here: the fields of Terminal call
   * `inject`, which fails outside an injection context.
   */
  readonly terminal = new Terminal();
  protected readonly gv = inject(GlobalVarService);
  protected readonly nav = inject(NavController);
  protected readonly view = inject(HubView);
  /** The card "Sushi Plate" is open. */
  protected sushicard = false;

  /**
   * `as const` keeps each type a literal; a plain string would not fit the parameter of
   * `togglePOSTYPE`.
   */
  protected readonly posKinds = [
    { type: 'table', label: 'Table POS' },
    { type: 'prepay', label: 'Prepayment POS' },
  ] as const;
  protected readonly terminalKinds = [
    { type: 'none', label: 'MANUAL' },
    { type: 'servora', label: 'SERVORA' },
    { type: 'tyro', label: 'TYRO' },
  ] as const;

  protected get unpaid() {
    const { showUnpaid } = this.settings.shopoptions.POS_options;
    // The option holds true, false or 'outline'. The text is tested first, because it is truthy as
    // well and would otherwise show as underline.
    return unpaidMarks[showUnpaid === 'outline' ? 'outline' : showUnpaid ? 'underline' : 'off'];
  }
}
