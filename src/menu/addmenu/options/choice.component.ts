import { Component, Input, input } from '@angular/core';
import { IonReorder } from '@ionic/angular/ion-reorder';
import { isMultipleChoice } from '#records';
import { UiModule } from '#ui/controls';
import { MarksComponent } from '#ui/marks';
import type { DraftChoice, DraftSet } from '../draft';
import { EditorSection } from '../section';
import type { Choices } from './choices';
import { CostsComponent } from './costs.component';
import { isDefault } from './set-rules';

const MOST_OF_ONE_CHOICE = 10;
/** A free choice of such a name may be left off order lines. */
const BASIC_NAME = /^(N\/A|n\/a|[Nn]one|[Bb]asic|[Dd]efault|[Nn]ormal)$/;

@Component({
  selector: 'app-option-choice',
  imports: [UiModule, IonReorder, CostsComponent, MarksComponent],
  templateUrl: './choice.component.html',
  styleUrl: './choice.component.scss',
})
export class ChoiceComponent extends EditorSection {
  @Input({ required: true }) choices!: Choices;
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

  /** The print category of the choice above, when this one's differs. */
  protected get categoryAbove() {
    const above = this.set().items[this.position() - 1]?.printCategory;
    return above === this.choice().printCategory ? undefined : above;
  }

  protected get isBasic() {
    return this.choice().addtionalcost === 0 && BASIC_NAME.test(this.choice().name);
  }

  protected adjustDuplicatable(way: 'add' | 'del') {
    const choice = this.choice();
    const wanted = (choice.duplicatable || 1) + (way === 'add' ? 1 : -1);
    choice.duplicatable = Math.min(Math.max(wanted, 1), MOST_OF_ONE_CHOICE);
    choice.qty = 1;
  }
}
