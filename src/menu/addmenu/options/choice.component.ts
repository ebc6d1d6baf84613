import { Component, input } from '@angular/core';
import { IonReorder } from '@ionic/angular/ion-reorder';
import { isMultipleChoice } from '#records';
import { UiModule } from '#ui/controls';
import { MarksComponent } from '#ui/marks';
import type { DraftChoice, DraftSet } from '../draft';
import { EditorSection } from '../section';
import { CostsComponent } from './costs.component';
import { childOf } from './links';
import { isDefault } from './sets';

/** A free choice of such a name is left off order lines. */
const BASIC_NAME = /^(N\/A|n\/a|[Nn]one|[Bb]asic|[Dd]efault|[Nn]ormal)$/;

@Component({
  selector: 'app-option-choice',
  imports: [UiModule, IonReorder, CostsComponent, MarksComponent],
  templateUrl: './choice.component.html',
  styleUrl: './choice.component.scss',
})
export class ChoiceComponent extends EditorSection {
  readonly set = input.required<DraftSet>();
  readonly setPosition = input.required<number>();
  readonly choice = input.required<DraftChoice>();
  readonly position = input.required<number>();

  protected get isDefault() {
    return isDefault(this.set(), this.position());
  }

  protected get placeholder() {
    const position = this.position();
    return position === 0 ? 'Default option' : `Option ${isMultipleChoice(this.set()) ? position + 1 : position}`;
  }

  /** A link that is there can always be undone, wherever its set has been moved. */
  protected get offersLink() {
    const isLast = this.setPosition() === this.page.sets.length - 1;
    return !!this.choice().connectTrigger || !(isMultipleChoice(this.set()) || this.set().parentkey || isLast);
  }

  protected get linkedName() {
    return childOf(this.page.sets, this.choice())?.name || this.choice().connectTrigger;
  }

  /** The print category of the choice above, when this one's differs. */
  protected get categoryAbove() {
    const above = this.set().items[this.position() - 1]?.printCategory;
    return above === this.choice().printCategory ? undefined : above;
  }

  protected get isBasic() {
    return this.choice().addtionalcost === 0 && BASIC_NAME.test(this.choice().name);
  }
}
