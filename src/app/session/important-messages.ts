import { inject, Injectable } from '@angular/core';
import { CloudFunctions, Shell } from '#platform';
import type { ImportantMessage } from '#records';
import { Messages, tellFailure } from '#ui';

/** The platform's notices to a shop's people. */
@Injectable({ providedIn: 'root' })
export class ImportantMessages {
  private readonly messages = inject(Messages);
  private readonly functions = inject(CloudFunctions);
  private readonly shell = inject(Shell);
  private shown = false;

  showOncePerRun(notices?: ImportantMessage[] | null) {
    if (this.shown || !notices?.length) return;
    this.shown = true;
    for (const { type, message, metadata } of notices) {
      if (type === 'msg') void this.messages.alert({ header: 'Important Notice', message, buttons: ['Ok'], backdropDismiss: false });
      if (type === 'onboard' && metadata?.legalEntityId) void this.offerOnboarding(message, metadata.legalEntityId);
    }
  }

  async openOnboarding(legalEntityId: string) {
    try {
      const answer = await this.functions.get<{ url?: string }>('/getOnboardingLink', { legalEntityId });
      if (answer?.url) await this.shell.outside.openInSystem(answer.url);
    } catch (error) {
      tellFailure(this.messages, 'The onboarding page did not open.', error);
    }
  }

  private async offerOnboarding(message: string, legalEntityId: string) {
    const question = { header: 'Onboarding Requirement', message, cancel: 'Not now', ok: 'Yes please.', backdropDismiss: false };
    if (await this.messages.confirm(question)) await this.openOnboarding(legalEntityId);
  }
}
