/*
 * Lets staff settings for order entry be changed: note tags, skipped status categories and the
 * locks on placed orders. Current values are read from settings.shopoptions, and the changes made
 * here go through settings.copy.save, which writes at once instead of waiting for a quiet period.
 * Flags mark a tag or category write as under way, and the locks consult `lock.passes` before they
 * are changed.
 */
import { Component } from '@angular/core';
import { arrayRemove, arrayUnion } from '#platform';
import { HubUiModule } from '../../frame/hub-ui';
import { HubSection } from '../section';
import { CommonOptions } from './common-options';

const MOST_TAGS = 15;

/** How staff enter orders, the tags that they put on a dish, and what they may still change of a placed order. */
@Component({
  selector: 'app-add-order',
  imports: [HubUiModule],
  templateUrl: './add-order.component.html',
  styleUrl: './add-order.component.scss',
})
export class AddOrderComponent extends HubSection {
  readonly commonOptions = new CommonOptions();
  private readonly lock = this.questions.lock;

  protected readonly mostTags = MOST_TAGS;
  tagKeyword = '';
  savingNoteTag = false;
  skipStatusCategorySaving = false;

  /** "1, Bar(2), 3" */
  protected tablesWithShortNumbers() {
    // The number is added only where the name says something else. Both are compared as strings,
    // so a name "3" and a number 3 give plain "3".
    return this.settings.shopoptions.gridSet
      .filter(cell => cell.autoshortno)
      .map(({ name, tblno }) => (name && String(name) !== String(tblno) ? `${name}(${tblno})` : tblno))
      .join(', ');
  }

  async noteTagInputFunc_new() {
    const { notetag } = this.settings.shopoptions.addorder_option;
    const tag = this.tagKeyword;
    if (this.savingNoteTag) return;
    if (notetag.length >= MOST_TAGS) return this.questions.presentToast('All tags have been entered.');
    if (!tag) return this.questions.presentToast('The tag should be a character at least.');
    if (notetag.includes(tag)) {
      this.tagKeyword = '';
      return this.questions.presentToast('This tag is already entered.');
    }

    this.savingNoteTag = true;
    // arrayUnion adds to the stored list, so a tag that somebody else added meanwhile stays. A
    // refused write answers false instead of throwing, so the flag below is reset then too.
    const isSaved = await this.settings.copy.save({ 'addorder_option.notetag': arrayUnion(tag) }, 'Tag Save Success.');
    this.savingNoteTag = false;
    // Text typed during the write is a new tag and must not be wiped.
    if (isSaved && this.tagKeyword === tag) this.tagKeyword = '';
  }

  async delkeyword(position: number) {
    const { notetag } = this.settings.shopoptions.addorder_option;
    this.savingNoteTag = true;
    // Removal goes by value: the position is turned into the tag that is shown there now.
    await this.settings.copy.save({ 'addorder_option.notetag': arrayRemove(notetag[position]) });
    this.savingNoteTag = false;
  }

  async skipStatusCategorySave(skipStatusCategory: string) {
    this.skipStatusCategorySaving = true;
    await this.settings.copy.save({ skipStatusCategory }, 'Skip Status Category Save Success.');
    this.skipStatusCategorySaving = false;
  }

  async lockDocketModify() {
    const stored = this.settings.shopoptions.addorder_option.lockdocket || false;
    const locks = [
      { label: 'Unlock', value: false },
      { label: 'Lock', value: true },
      { label: 'Lock with password', value: 'password' },
    ] as const;
    const options = locks.map(lock => ({ ...lock, checked: lock.value === stored }));
    const lock = await this.questions.ask(messages =>
      messages.choose<boolean | 'password'>({ header: 'Docket Midification', options, ok: 'Save' }),
    );
    // Undefined means that the question was dismissed, while false is the real answer "Unlock".
    // Picking the stored value again skips the lock check.
    if (lock === undefined || (lock !== stored && !(await this.lock.passes(!!stored)))) return;
    await this.settings.copy.save({ 'addorder_option.lockdocket': lock });
  }

  async toggleLockCancelOrder(locked: boolean) {
    // The check gets the state before the switch: unlocking passes true, locking passes false.
    if (await this.lock.passes(!locked)) await this.settings.copy.save({ 'POS_options.lockCancelOrder': locked });
  }
}
