import { Component } from '@angular/core';
import { rich } from '#ui';
import { HubParts } from '../../frame/parts';
import { HubSection } from '../section';

const UNPAID_HELP = 'Indicate that tables require payment by displaying';
const unpaidMarks = {
  outline: { label: 'Outline', help: rich`${UNPAID_HELP} <em>outline.</em>` },
  underline: { label: 'Underline', help: rich`${UNPAID_HELP} <em>underline.</em>` },
  off: { label: 'Off', help: `${UNPAID_HELP} outline or underline.` },
};

/** The kind of till, this device's card terminal, and switches that hold for every kind. */
@Component({
  selector: 'app-pos-setting',
  imports: [HubParts],
  templateUrl: './pos-setting.component.html',
  styleUrl: './pos-setting.component.scss',
})
export class PosSettingComponent extends HubSection {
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
    const { showUnpaid } = this.page.shopoptions.POS_options;
    return unpaidMarks[showUnpaid === 'outline' ? 'outline' : showUnpaid ? 'underline' : 'off'];
  }
}
