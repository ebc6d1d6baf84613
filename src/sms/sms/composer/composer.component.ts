import { Component, Input } from '@angular/core';
import { creditsFor, ONE_CREDIT_LENGTH } from '#records/campaign';
import { UiModule } from '#ui/controls';
import { ChoiceFieldComponent } from '../../choice-field.component';
import type { Draft } from './draft';
import { PhonePreviewComponent } from './phone-preview.component';
import type { Recipients } from './recipients';
import type { Sending } from './sending';
import type { Writing } from './writing';

@Component({
  selector: 'app-sms-composer',
  imports: [UiModule, ChoiceFieldComponent, PhonePreviewComponent],
  templateUrl: './composer.component.html',
  styleUrl: './composer.component.scss',
})
export class ComposerComponent {
  @Input({ required: true }) draft!: Draft;
  @Input({ required: true }) writing!: Writing;
  @Input({ required: true }) recipients!: Recipients;
  @Input({ required: true }) sending!: Sending;

  protected get credits() {
    return creditsFor(this.draft.sentText);
  }

  protected get room() {
    return this.credits * ONE_CREDIT_LENGTH;
  }
}
