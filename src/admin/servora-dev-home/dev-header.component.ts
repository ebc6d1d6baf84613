import { ChangeDetectionStrategy, Component, input } from '@angular/core';
import { UiModule } from '#ui/controls';

/** The title bar of the developers' pages. */
@Component({
  selector: 'app-dev-header',
  imports: [UiModule],
  changeDetection: ChangeDetectionStrategy.OnPush,
  template: `
    <ion-header>
      <ion-toolbar>
        @if (leadsBack()) {
          <ion-buttons slot="start"><ion-back-button color="dark" defaultHref="/" aria-label="Back" /></ion-buttons>
        }
        <ion-title>{{ heading() }}</ion-title>
      </ion-toolbar>
    </ion-header>
  `,
})
export class DevHeaderComponent {
  readonly heading = input('');
  readonly leadsBack = input(true);
}
