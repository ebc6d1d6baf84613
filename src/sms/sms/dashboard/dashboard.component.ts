import { Component, Input } from '@angular/core';
import { UiModule } from '#ui/controls';
import type { SmsPage } from '../sms.page';
import { CardComponent } from './card.component';
import type { DashboardCard } from './cards';

@Component({
  selector: 'app-sms-dashboard',
  imports: [UiModule, CardComponent],
  templateUrl: './dashboard.component.html',
  styleUrl: './dashboard.component.scss',
})
export class DashboardComponent {
  @Input({ required: true }) page!: SmsPage;

  protected use(card: DashboardCard) {
    const { page } = this;
    if (card.type === 'newMessage') page.newMessage();
    else if (card.type === 'guide') void page.openGuideModal(card);
    else if (card.type === 'sample') page.copyMessage(card);
    else if (card.state === 'saved') page.continueMessage(card);
    else if (card.state === 'reserved') void page.cancelMessage(card);
    else page.reSendMessage(card);
  }

  protected remove(card: DashboardCard) {
    if (card.type === 'general' && card.state !== 'confirmed') void this.page.deleteCard(card);
    else if (card.type === 'general' || card.type === 'sample') void this.page.changeShowFalse(card);
  }
}
