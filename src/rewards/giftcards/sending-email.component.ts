/*
 * Shows a floating picture and the words "Sending email" with moving dots, announced to screen
 * readers as a status.
 */
import { ChangeDetectionStrategy, Component } from '@angular/core';

/**
 * Three steps from 66% to -33% hold the clip at 66%, 33% and 0%, which uncovers one, two and then
 * three dots. The end value itself is never held.
 */
@Component({
  selector: 'app-sending-email',
  changeDetection: ChangeDetectionStrategy.OnPush,
  host: { class: 'sv-empty', role: 'status' },
  template: `
    <img src="assets/icon/ico_send_email.png" alt="" width="120" height="120" />
    <strong>Sending email<span aria-hidden="true">...</span></strong>
  `,
  styles: `
    img {
      animation: float 3s ease-in-out infinite;
    }
    span {
      display: inline-block;
      animation: dots 1.5s steps(3) infinite;
    }
    @media (prefers-reduced-motion: reduce) {
      img,
      span {
        animation: none;
      }
    }
    @keyframes float {
      50% {
        transform: translateY(-12px);
      }
    }
    @keyframes dots {
      from {
        clip-path: inset(0 66% 0 0);
      }
      to {
        clip-path: inset(0 -33% 0 0);
      }
    }
  `,
})
export class SendingEmailComponent {}
