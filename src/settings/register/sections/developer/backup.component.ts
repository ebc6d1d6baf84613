import { Component, Input } from '@angular/core';
import type { Stamp } from '#records';
import { dateText } from '#ui/date-text';
import { HubUiModule } from '../../frame/hub-ui';
import { HubSection } from '../section';
import type { Backups } from './backup';

@Component({
  selector: 'app-backup',
  imports: [HubUiModule],
  templateUrl: './backup.component.html',
})
export class BackupComponent extends HubSection {
  @Input({ required: true }) backups!: Backups;

  protected timeOf(stamp?: Stamp) {
    return dateText(stamp, 'h:mm a, d/MMM/yyyy');
  }
}
