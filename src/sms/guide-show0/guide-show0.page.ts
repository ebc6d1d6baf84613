/*
 * Explains what SMS marketing does and that each sent message is charged. The text is placed
 * inside the shared guide frame, whose `closed` event leads to `closeModal`.
 */
import { Component, inject } from '@angular/core';
import { Dialogs } from '#ui';
import { GuideFrameComponent } from '../guide-frame.component';

@Component({
  selector: 'app-guide-show0',
  imports: [GuideFrameComponent],
  template: `
    <app-guide-frame heading="About SMS Marketing" subtitle="Guidelines on how to use and operate" (closed)="closeModal()">
      <strong>SMS Marketing is a paid service.</strong>
      <p>
        It sends SMS to your customers. You choose them from the order history and the waiting list of those who have registered for your
        offers.
      </p>
      <p>Every SMS that is sent is charged to your shop. You see the estimated expense before you confirm.</p>
    </app-guide-frame>
  `,
})
export class GuideShow0Page {
  private readonly dialogs = inject(Dialogs);

  closeModal() {
    // The frame cannot leave by itself; this does it, with the SMS page as the address to go to.
    return this.dialogs.leave(this, '/sms');
  }
}
