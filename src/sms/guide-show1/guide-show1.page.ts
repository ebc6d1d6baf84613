/*
 * Lists advice on writing and timing messages, as plain text inside the shared guide frame.
 * Nothing here enforces the advice: the 160 characters, for instance, are only mentioned. The
 * styles cover the lists alone, since the frame brings the layout around them.
 */
import { Component, inject } from '@angular/core';
import { Dialogs } from '#ui';
import { GuideFrameComponent } from '../guide-frame.component';

@Component({
  selector: 'app-guide-show1',
  imports: [GuideFrameComponent],
  template: `
    <app-guide-frame heading="Do & Don't" subtitle="in SMS Marketing" (closed)="closeModal()">
      <strong>Do</strong>
      <ul>
        <li>Say which shop is writing, in the first words.</li>
        <li>Make one clear offer, and say when it ends.</li>
        <li>Keep it to 160 characters: a longer message costs twice as much.</li>
        <li>Send it when people plan their meal.</li>
      </ul>
      <strong>Don't</strong>
      <ul>
        <li>Don't write more than a few times a month, or people will opt out.</li>
        <li>Don't send early in the morning or late at night.</li>
        <li>Don't promise what the kitchen cannot keep. A sent message cannot be taken back.</li>
      </ul>
    </app-guide-frame>
  `,
  styles: `
    ul {
      display: grid;
      gap: var(--sv-8);
      margin: 0;
      padding-inline-start: var(--sv-16);
    }
  `,
})
export class GuideShow1Page {
  private readonly dialogs = inject(Dialogs);

  closeModal() {
    // Both close buttons of the frame end here, and the SMS page is the address to go to.
    return this.dialogs.leave(this, '/sms');
  }
}
