import { Component } from '@angular/core';
import type { Stamp } from '#records';
import { dateText } from '#ui/date-text';
import { HubParts } from '../../frame/parts';
import { HubSection } from '../section';

@Component({
  selector: 'app-backup',
  imports: [HubParts],
  templateUrl: './backup.component.html',
})
export class BackupComponent extends HubSection {
  protected timeOf(stamp?: Stamp) {
    return dateText(stamp, 'h:mm a, d/MMM/yyyy');
  }
}
