import { Component, Input } from '@angular/core';
import { UiModule } from '#ui/controls';
import type { CampaignShop } from '../campaign-shop';
import type { Writing } from '../composer/writing';
import type { Campaigns } from './campaigns';
import { CardComponent } from './card.component';
import type { DashboardCard } from './cards';

@Component({
  selector: 'app-sms-dashboard',
  imports: [UiModule, CardComponent],
  templateUrl: './dashboard.component.html',
  styleUrl: './dashboard.component.scss',
})
export class DashboardComponent {
  @Input({ required: true }) shop!: CampaignShop;
  @Input({ required: true }) campaigns!: Campaigns;
  @Input({ required: true }) writing!: Writing;

  protected use(card: DashboardCard) {
    const { campaigns, writing } = this;
    if (card.type === 'newMessage') writing.newMessage();
    else if (card.type === 'guide') void campaigns.openGuideModal(card);
    else if (card.type === 'sample') writing.copyMessage(card);
    else if (card.state === 'saved') writing.continueMessage(card);
    else if (card.state === 'reserved') void campaigns.cancelMessage(card);
    else writing.reSendMessage(card);
  }

  protected remove(card: DashboardCard) {
    if (card.type === 'general' && card.state !== 'confirmed') void this.campaigns.deleteCard(card);
    else if (card.type === 'general' || card.type === 'sample') void this.campaigns.changeShowFalse(card);
  }
}
