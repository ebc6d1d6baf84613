import { Component, Input } from '@angular/core';
import { creditsFor, ONE_CREDIT_LENGTH } from '#records/campaign';
import { UiModule } from '#ui/controls';
import { ChoiceFieldComponent } from '../../choice-field.component';
import type { SmsPage } from '../sms.page';
import type { Draft } from './draft';
import { PhonePreviewComponent } from './phone-preview.component';

@Component({
  selector: 'app-sms-composer',
  imports: [UiModule, ChoiceFieldComponent, PhonePreviewComponent],
  templateUrl: './composer.component.html',
  styleUrl: './composer.component.scss',
})
export class ComposerComponent {
  @Input({ required: true }) page!: SmsPage;
  @Input({ required: true }) draft!: Draft;

  protected get credits() {
    return creditsFor(this.draft.message);
  }

  protected get room() {
    return this.credits * ONE_CREDIT_LENGTH;
  }
}
