import { Component, DestroyRef, inject, Input } from '@angular/core';
import { DeviceLock, GlobalVarService } from '#app';
import { environment, Held } from '#platform';
import { askOnce, Messages } from '#ui';
import { UiModule } from '#ui/controls';
import { type Region, REGIONS, type Registration } from './registration';

/** The first step: region, number and terms. */
@Component({
  selector: 'app-phone-pad',
  imports: [UiModule],
  templateUrl: './phone-pad.component.html',
  styleUrl: './phone-pad.component.scss',
})
export class PhonePadComponent {
  @Input({ required: true }) form!: Registration;
  /** Regions by their codes alone, and a mark on a valid number. */
  @Input() atKiosk = false;

  private readonly gv = inject(GlobalVarService);
  private readonly deviceLock = inject(DeviceLock);
  private readonly messages = inject(Messages);
  private readonly held = new Held(inject(DestroyRef));
  protected readonly keys = ['1', '2', '3', '4', '5', '6', '7', '8', '9'];

  protected labelOf(region: Region) {
    return REGIONS[region][this.atKiosk ? 'code' : 'label'];
  }

  protected async chooseRegion() {
    const options = (Object.keys(REGIONS) as Region[]).map(value => ({
      value,
      label: this.labelOf(value),
      checked: value === this.form.ITU_T,
    }));
    const chosen = await askOnce(this.held, 'region', () => this.messages.choose({ header: 'Region', options }));
    if (chosen) this.form.ITU_T = chosen;
  }

  protected openPolicy(query = '') {
    // Also before opening time, when the kiosk is not locked but guests wait in front of it.
    if (this.atKiosk) this.deviceLock.lockAllWindows('kiosk');
    this.gv.openWindow(environment.policyAddress + query);
  }
}
