import { Component } from '@angular/core';
import { HubUiModule } from '../../frame/hub-ui';
import { HubSection } from '../section';
import { Franchise } from './franchise';
import { TerminalAccount } from './terminal-account';

/** What the platform's developers set up for a shop. Its content is the cards for tables and their links. */
@Component({
  selector: 'app-developer',
  imports: [HubUiModule],
  templateUrl: './developer.component.html',
  styleUrl: './developer.component.scss',
})
export class DeveloperComponent extends HubSection {
  readonly terminalAccount = new TerminalAccount();
  readonly franchise = new Franchise();
}
