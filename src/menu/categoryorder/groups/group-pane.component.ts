import { Component, input } from '@angular/core';
import { type GroupCategory, isPlatformStaff } from '#records';
import { UiModule } from '#ui/controls';
import type { CategoryorderComponent } from '../categoryorder.component';
import { MOST_GROUPS } from './group-rules';

/** The grouping switches, the groups as tabs, and the controls of the selected one. */
@Component({
  selector: 'app-group-pane',
  imports: [UiModule],
  templateUrl: './group-pane.component.html',
  styleUrl: './group-pane.component.scss',
})
export class GroupPaneComponent {
  readonly manager = input.required<CategoryorderComponent>();

  get full() {
    return this.manager().groups.length >= MOST_GROUPS;
  }

  get offersBuffet() {
    return this.manager().useFlexGroupCat || isPlatformStaff(this.manager().gv.user);
  }

  buffetText({ flexGroupCat }: GroupCategory) {
    if (flexGroupCat == null) return 'Buffet';
    return flexGroupCat ? 'Show' : 'Hide';
  }
}
