import { ChangeDetectionStrategy, Component, inject } from '@angular/core';
import { NavController } from '@ionic/angular/nav-controller';
import { UiModule } from '#ui/controls';

/** What is left to do for somebody who has an account but no shop. A menu needs a shop, so the second step is only announced. */
@Component({
  selector: 'app-registration-steps',
  imports: [UiModule],
  changeDetection: ChangeDetectionStrategy.OnPush,
  styleUrl: './sign-up.scss',
  template: `
    <app-empty icon="checkmark-circle" heading="Shop account registered!" help="2 Step remains." />
    <ion-list inset>
      <ion-item button (click)="nav.navigateForward('/home/list/addshop/0/reg')">Step 1. Register my shop on the list</ion-item>
      <ion-item button disabled>Step 2. Register menus</ion-item>
    </ion-list>
  `,
})
export class RegistrationStepsComponent {
  protected readonly nav = inject(NavController);
}
