import { Component } from '@angular/core';
import { HubParts } from '../../frame/parts';
import { HubSection } from '../section';
import { USUAL_DINE_IN_NOTICE } from './notices';

/** What the shop offers, and how its customers may pay. */
@Component({
  selector: 'app-service-type',
  imports: [HubParts],
  templateUrl: './service-type.component.html',
  styleUrl: './service-type.component.scss',
})
export class ServiceTypeComponent extends HubSection {
  protected readonly usualNotice = `'${USUAL_DINE_IN_NOTICE}'`;

  protected get servicesOn() {
    const { deliverable, takeawayable, dineinable } = this.page.shopoptions;
    return [deliverable, takeawayable, dineinable].filter(Boolean).length;
  }
}
