import { Component, inject, type OnInit } from '@angular/core';
import { NavController } from '@ionic/angular/nav-controller';
import { AuthDataService } from '#app';
import { rich } from '#ui';
import { UiModule } from '#ui/controls';
import { CampaignShop } from './campaign-shop';
import { ComposerComponent } from './composer/composer.component';
import { Recipients } from './composer/recipients';
import { Sending } from './composer/sending';
import { Writing } from './composer/writing';
import { Campaigns } from './dashboard/campaigns';
import { DashboardComponent } from './dashboard/dashboard.component';
import { SmsScreen } from './sms-screen';

/** A shop's SMS campaigns: the dashboard, or the composer while a message is being written. */
@Component({
  selector: 'app-sms',
  imports: [UiModule, DashboardComponent, ComposerComponent],
  templateUrl: './sms.page.html',
  styleUrl: './sms.page.scss',
})
export class SmsPage implements OnInit {
  private readonly authdata = inject(AuthDataService);
  private readonly nav = inject(NavController);

  readonly screen = new SmsScreen();
  readonly shop = new CampaignShop(this.screen, subscribers => this.writing.draft?.takeSubscribers(subscribers));
  readonly campaigns = new Campaigns(this.shop, this.screen);
  readonly writing = new Writing(this.shop, this.campaigns, this.screen);
  readonly recipients = new Recipients(this.shop, this.campaigns, this.writing, this.screen);
  readonly sending = new Sending(this.shop, this.writing, this.screen);

  get showContainer() {
    return this.writing.draft ? 'sendMessage' : 'dashboard';
  }

  async ngOnInit() {
    const known = await this.screen.held.latest('shop', this.authdata.knownShop());
    if (!known) return void this.nav.navigateRoot('/home');
    this.shop.take(known);
    this.campaigns.follow();
    await this.shop.loadSubscribers();
  }

  async dashboardButton() {
    const { writing, screen } = this;
    if (this.sending.isSubmitting) return;
    const question = {
      header: 'What you wrote will be lost.',
      message: rich`<b>Are you sure you want to go back?</b>`,
      ok: 'Yes, Confirm',
    };
    if (!writing.draft?.dataChanged || (await screen.ask(messages => messages.confirm(question)))) writing.draft = undefined;
  }

  async backButton() {
    await (this.writing.draft ? this.dashboardButton() : this.nav.navigateBack('/home'));
  }
}
