/*
 * Gives the guides a common page: a toolbar, a heading with an icon, a card for the text and a
 * closing line. The text is projected from the parent's template, so the frame knows nothing of
 * what it says. Both close buttons only emit `closed`, and the parent decides where to go.
 */
import { ChangeDetectionStrategy, Component, input, output } from '@angular/core';
import { useIcons } from '#ui';
import { UiModule } from '#ui/controls';
import * as smsIcons from './icons';

// Registers the icons when the module loads, so that the template can ask for 'chatbox-ellipses'
// by name.
useIcons(smsIcons);

/** What both guides have around their text. */
@Component({
  selector: 'app-guide-frame',
  imports: [UiModule],
  changeDetection: ChangeDetectionStrategy.OnPush,
  host: { class: 'ion-page' },
  template: `
    <ion-header>
      <ion-toolbar>
        <ion-buttons slot="end">
          <ion-button way-out color="dark" aria-label="Close guide" (click)="closed.emit()"
            ><ion-icon slot="icon-only" name="close"
          /></ion-button>
        </ion-buttons>
      </ion-toolbar>
    </ion-header>
    <ion-content>
      <main>
        <header>
          <ion-icon name="chatbox-ellipses" color="pointorange" aria-hidden="true" />
          <h1>{{ heading() }}</h1>
          <div class="sv-help">{{ subtitle() }}</div>
        </header>
        <section class="sv-card"><ng-content /></section>
        <ion-button color="pointorange" expand="block" (click)="closed.emit()">Close</ion-button>
        <small class="sv-help"
          >After once you read this content, You can find it again in the end of the <b>Your Messages</b> section.</small
        >
      </main>
    </ion-content>
  `,
  styles: `
    main,
    section {
      display: grid;
      gap: var(--sv-16);
    }
    main {
      max-width: 640px;
      margin: auto;
      padding: var(--sv-24) var(--sv-16);
    }
    header,
    small {
      text-align: center;
    }
    header ion-icon {
      font-size: var(--sv-3xl);
    }
    h1 {
      margin: var(--sv-4) 0;
      font-weight: 750;
    }
  `,
})
export class GuideFrameComponent {
  /**
   * Required, like the subtitle: a template that leaves either out does not compile.
   */
  readonly heading = input.required<string>();
  readonly subtitle = input.required<string>();
  /**
   * Carries no value. A guide must listen to it, or neither button has an effect.
   */
  readonly closed = output();
}
