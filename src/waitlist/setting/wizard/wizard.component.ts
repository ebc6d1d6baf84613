/*
 * Collects a shop's waitlist settings over several steps and emits them as one object when the
 * last is finished. The template's handlers write straight into `choices`, and those that complete
 * a step move on through `stepToggler`. Stored settings come in through the `stored` setter, which
 * merges them with the edits made so far. Changes to the customer type or the offered names also
 * tell the parent that a refresh is required.
 */
import { Component, DestroyRef, EventEmitter, inject, Input, Output } from '@angular/core';
import { GlobalVarService } from '#app';
import { Held } from '#platform';
import { type CustomerType, deepCopy, isEqual, isPlatformStaff, mergedRecord, type WaitConfig } from '#records';
import { waitSettings } from '#records/waitlist';
import { askOnce, Messages } from '#ui';
import { UiModule } from '#ui/controls';
import { askForInterval } from '../intervals';
import { ages, namesOn, refusalOf, SHORTEST_PREFERENCE, withChildren, withInfantsUpTo } from './choices';
import { WAIT_MODES } from './modes';
import type { WizardChoices } from './save';
import { WizardStepComponent } from './wizard-step.component';

/**
 * The deep copy lets the wizard push and splice lists without touching the stored record. Without
 * a stored record the mode is left undefined rather than filled from the defaults of
 * `waitSettings`.
 */
function workingCopy(stored?: WaitConfig): WizardChoices {
  const { waitAvailable: _available, waitClosedText: _text, ...choices } = deepCopy(waitSettings(stored));
  return { ...choices, waitIntervalWork: stored && choices.waitIntervalWork };
}

/** Sets the waitlist up, step by step, on a working copy. Nothing is stored here. Its content is the part on TVs. */
@Component({
  selector: 'app-waitlist-wizard',
  imports: [UiModule, WizardStepComponent],
  templateUrl: './wizard.component.html',
  styleUrl: './wizard.component.scss',
})
export class WizardComponent {
  @Input() shopname?: string;
  @Input() saving = false;
  @Input() tvCount = 0;
  @Input() imgUploading = false;
  @Input() isFirstStart = false;
  @Output() readonly isFirstStartChange = new EventEmitter<boolean>();
  @Input() refreshRequired = false;
  @Output() readonly refreshRequiredChange = new EventEmitter<boolean>();
  @Output() readonly save = new EventEmitter<WizardChoices>();

  private readonly gv = inject(GlobalVarService);
  private readonly messages = inject(Messages);
  private readonly held = new Held(inject(DestroyRef));
  /** 1 to 4; 0 is "Done". */
  activeStep = 1;
  choices = workingCopy();
  /** What the step shows. Untouched, it becomes the customer type only with "Next". */
  selectedType: CustomerType = 'family';
  newPreference = '';

  protected readonly modes = WAIT_MODES;
  protected readonly shortestPreference = SHORTEST_PREFERENCE;
  private config?: WaitConfig;

  /** Live. What was changed here stays over what another device changes. */
  @Input() set stored(config: WaitConfig | undefined) {
    // A three-way merge: the previous `config` is the base that tells local edits from old values.
    // If 10 minutes were stored, 20 chosen here and 15 then arrive, 20 stays. `config` must
    // therefore be replaced only after the merge.
    this.choices = mergedRecord(this.choices, workingCopy(this.config), workingCopy(config));
    this.selectedType = this.choices.customertype || this.selectedType;
    this.config = config;
  }

  get preferencesOn() {
    return namesOn(this.choices.preferences).length;
  }

  get useWaitingBoard() {
    return !!this.config?.useWaitingBoard || this.tvCount > 0;
  }

  /** Only the platform's staff switch SMS off. */
  get smsIsFixed() {
    // With SMS off this is false, so anyone may switch it on.
    return this.choices.useSMSalert && !isPlatformStaff(this.gv.user);
  }

  get smsLevel() {
    return String(this.choices.SMSalertLevel);
  }

  stepToggler(step: number) {
    // An image upload holds the wizard on its step, but values chosen before the call are kept.
    if (this.imgUploading) this.messages.toast('Please wait');
    else this.activeStep = step;
  }

  async selectTimeInterval() {
    const minutes = await askForInterval(this.messages, this.held);
    if (minutes === undefined) return;
    this.choices.timeinterval = minutes;
    this.stepToggler(2);
  }

  selectCustomerType(type: CustomerType) {
    this.selectedType = this.choices.customertype = type;
    // The infant chair makes no sense for adults only, so an earlier yes must not be saved along.
    if (type === 'adultonly') this.choices.infantChairReady = false;
    this.refreshRequiredChange.emit(true);
  }

  onCustomerType(type: CustomerType) {
    this.choices.customertype = type;
    this.stepToggler(3);
  }

  async selectInfantsAgeRange() {
    // The first wheel offers only 0, so just the end is read. Picking 3 gives infants 0 to 3 and
    // moves the children's start to 4.
    const picked = await this.pickAges({ options: ages(0, 0) }, { options: ages(1, 5), selected: this.choices.infantsAgeRange?.end ?? 3 });
    if (picked) Object.assign(this.choices, withInfantsUpTo(picked[1].value, this.choices));
  }

  /**
   * With infants up to 3 the start wheel runs from 4 to 6. The end wheel is built from the old
   * start, so a pick of 6 to 5 is possible; `withChildren` turns it into 6 to 7 and sets infants
   * to 0 to 5.
   */
  async selectChildrenAgeRange() {
    const { infantsAgeRange: infants, childrenAgeRange: children } = this.choices;
    const picked = await this.pickAges(
      { options: ages(Math.min((infants?.end ?? 1) + 1, 6), 6), selected: children?.start },
      { options: ages(Math.max((children?.start ?? 1) + 1, 2), 15), selected: children?.end ?? 15 },
    );
    if (picked) Object.assign(this.choices, withChildren(picked[0].value, picked[1].value));
  }

  enterNewPref() {
    // Trimmed first, so that blanks count neither towards the length nor as a different name. A
    // refused name stays in the field to be corrected.
    const name = this.newPreference.trim();
    const refusal = refusalOf(name, this.choices.preferences);
    if (refusal) return void this.messages.toast(refusal);
    this.choices.preferences.push({ name, on: true });
    this.newPreference = '';
  }

  removePref(index: number) {
    this.choices.preferences.splice(index, 1);
  }

  savePreference() {
    this.renewOfferedNames();
    // Both sides are compared as sorted copies, so a mere change of order asks for no refresh.
    if (!isEqual(this.choices.preferenceList.toSorted(), (this.config?.preferenceList ?? []).toSorted()))
      this.refreshRequiredChange.emit(true);
    this.stepToggler(4);
  }

  toggleUseSMS() {
    if (this.smsIsFixed) this.messages.toast('SMS for waitlist can not be disabled.');
    else this.choices.useSMSalert = !this.choices.useSMSalert;
    this.changedUseSMSalert();
  }

  changedUseSMSalert() {
    // The level follows the switch: 1 when on, 0 when off.
    this.choices.SMSalertLevel = this.choices.useSMSalert ? 1 : 0;
  }

  finish() {
    // Renewed here as well, since the preference step may have been left without its own save.
    this.renewOfferedNames();
    this.save.emit(this.choices);
  }

  /** Some shops have the names without the list behind them, and keep those. */
  private renewOfferedNames() {
    if (this.choices.preferences.length) this.choices.preferenceList = namesOn(this.choices.preferences);
  }

  private pickAges(...[from, to]: { options: ReturnType<typeof ages>; selected?: number }[]) {
    const columns = [
      { label: 'From', suffix: '―', ...from },
      { label: 'To', ...to },
    ];
    return askOnce(this.held, 'ages', () => this.messages.pick({ columns, ok: 'confirm' }));
  }
}
