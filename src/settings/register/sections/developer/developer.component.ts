import { Component, Input } from '@angular/core';
import { HubUiModule } from '../../frame/hub-ui';
import { HubSection } from '../section';
import type { TerminalAccount } from './terminal-account';
import type { Franchise } from './franchise';

/** What the platform's developers set up for a shop. Its content is the cards for tables and their links. */
@Component({
  selector: 'app-developer',
  imports: [HubUiModule],
  templateUrl: './developer.component.html',
  styleUrl: './developer.component.scss',
})
export class DeveloperComponent extends HubSection {
  @Input({ required: true }) terminalAccount!: TerminalAccount;
  @Input({ required: true }) franchise!: Franchise;
}
