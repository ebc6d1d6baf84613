import { Component } from '@angular/core';
import { UiModule } from '#ui/controls';

const MOST_CHILDREN = 50;

/** The sketch of a registration form. Nothing leads here, and it stores nothing. */
@Component({
  selector: 'app-registerwaiting',
  imports: [UiModule],
  templateUrl: './registerwaiting.page.html',
  styles: `
    ion-list[inset],
    ion-button[expand] {
      max-width: 750px;
      margin: var(--sv-16) auto;
    }
    p {
      text-align: center;
    }
  `,
})
export class RegisterwaitingPage {
  adults = 1;
  children = 0;
  contact = '';

  addChildren(count: number) {
    this.children = Math.min(Math.max(this.children + count, 0), MOST_CHILDREN);
  }
}
