import { Component, inject, Input } from '@angular/core';
import { GlobalVarService } from '#app';
import { type GroupCategory, isPlatformStaff } from '#records';
import { UiModule } from '#ui/controls';
import type { Pictures } from '../pictures';
import { MOST_GROUPS } from './group-rules';
import type { Grouping } from './grouping';

/** The grouping switches, the groups as tabs, and the controls of the selected one. */
@Component({
  selector: 'app-group-pane',
  imports: [UiModule],
  templateUrl: './group-pane.component.html',
  styleUrl: './group-pane.component.scss',
})
export class GroupPaneComponent {
  @Input({ required: true }) grouping!: Grouping;
  @Input({ required: true }) pictures!: Pictures;
  protected readonly gv = inject(GlobalVarService);

  get full() {
    return this.grouping.groups.length >= MOST_GROUPS;
  }

  get offersBuffet() {
    return this.grouping.useFlexGroupCat || isPlatformStaff(this.gv.user);
  }

  buffetText({ flexGroupCat }: GroupCategory) {
    if (flexGroupCat == null) return 'Buffet';
    return flexGroupCat ? 'Show' : 'Hide';
  }
}
