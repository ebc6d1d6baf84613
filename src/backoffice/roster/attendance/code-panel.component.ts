import { ChangeDetectionStrategy, Component, computed, input, output } from '@angular/core';
import { type Shop, shopClock, toDate } from '#records';
import { UiModule } from '#ui/controls';
import { QrCodeComponent } from '#ui/qr-code';
import type { CurrentCode } from './codes';

/** The code that this device has made, with the time it has left and who has scanned it. */
@Component({
  selector: 'app-code-panel',
  imports: [UiModule, QrCodeComponent],
  changeDetection: ChangeDetectionStrategy.OnPush,
  templateUrl: './code-panel.component.html',
  styleUrl: './code-panel.component.scss',
})
export class CodePanelComponent {
  readonly current = input.required<CurrentCode>();
  readonly shop = input.required<Shop>();
  /** Seconds. */
  readonly timelimit = input.required<number>();
  readonly withdraw = output();
  readonly codeTapped = output();

  protected readonly issued = computed(() => {
    const { updatedDate, createdDate } = this.current().data;
    return shopClock(this.shop(), toDate(updatedDate ?? createdDate)).text;
  });
}
