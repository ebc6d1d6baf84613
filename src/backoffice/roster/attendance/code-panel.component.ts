import { ChangeDetectionStrategy, Component, computed, input, output } from '@angular/core';
import { toDate } from '#records';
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
  /** Seconds. */
  readonly timelimit = input.required<number>();
  readonly withdraw = output();
  readonly codeTapped = output();

  protected readonly issued = computed(() => toDate(this.current().data.updatedDate ?? this.current().data.createdDate));
}
