import { ChangeDetectionStrategy, Component, input } from '@angular/core';

/** A message as its recipient will see it. */
@Component({
  selector: 'app-phone-preview',
  changeDetection: ChangeDetectionStrategy.OnPush,
  template: `
    <img class="bar" src="assets/img/iphoneUpperImg.png" alt="" />
    <img class="frame" src="assets/img/iphoneimg.png" alt="" />
    <img class="contact" src="assets/img/iphoneProfileImg.png" alt="" />
    <b>{{ from() }}</b>
    @if (message()) {
      <p>{{ message() }}</p>
    }
  `,
  styles: `
    :host {
      position: relative;
      display: block;
      width: 180px;
      height: 320px;
      margin: auto;
      font-size: var(--sv-xs);
      > * {
        position: absolute;
      }
    }
    .bar,
    .frame {
      width: 100%;
    }
    .contact {
      inset: 26px 76px auto;
      width: 28px;
    }
    b {
      inset: 56px 16px auto;
      overflow: hidden;
      text-align: center;
      text-overflow: ellipsis;
      white-space: nowrap;
    }
    p {
      inset: 88px 20px auto 14px;
      max-height: 208px;
      padding: var(--sv-8);
      overflow-y: auto;
      border-radius: var(--sv-r);
      background: var(--sv-sunken);
      white-space: pre-line;
      overflow-wrap: anywhere;
    }
  `,
})
export class PhonePreviewComponent {
  readonly from = input.required<string>();
  readonly message = input.required<string>();
}
