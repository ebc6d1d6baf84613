import { Component, Input } from '@angular/core';
import { shopClock, toDate } from '#records';
import { UiModule } from '#ui/controls';
import { QrCodeComponent } from '#ui/qr-code';
import type { RosterSession } from '../session';
import type { AttendanceCodes, CurrentCode } from './codes';

/** The code that this device has made, with the time it has left and who has scanned it. */
@Component({
  selector: 'app-code-panel',
  imports: [UiModule, QrCodeComponent],
  templateUrl: './code-panel.component.html',
  styleUrl: './code-panel.component.scss',
})
export class CodePanelComponent {
  @Input({ required: true }) session!: RosterSession;
  @Input({ required: true }) codes!: AttendanceCodes;
  @Input({ required: true }) current!: CurrentCode;

  protected get issued() {
    const { updatedDate, createdDate } = this.current.data;
    return shopClock(this.session.shopdata, toDate(updatedDate ?? createdDate)).text;
  }
}
