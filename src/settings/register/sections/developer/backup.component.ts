import { Component } from '@angular/core';
import { formatDate } from '@angular/common';
import { type Stamp, toDate } from '#records';
import { HubParts } from '../../frame/parts';
import { HubSection } from '../section';

@Component({
  selector: 'app-backup',
  imports: [HubParts],
  templateUrl: './backup.component.html',
})
export class BackupComponent extends HubSection {
  protected timeOf(stamp?: Stamp) {
    const time = toDate(stamp);
    return time ? formatDate(time, 'h:mm a, d/MMM/yyyy', 'en-US') : '';
  }
}
