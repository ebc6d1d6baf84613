import { DestroyRef, Directive, inject, Input } from '@angular/core';
import { Held } from '#platform';
import { askOnce, Messages, tellFailure } from '#ui';
import { ScreenSettings } from './screen-settings';

/** What the sections of the TV settings have in common: a shop, a question before deleting, and one change at a time. */
@Directive()
export abstract class TvEditor {
  @Input({ required: true }) shopkey = '';
  /** A change is under way. */
  isBusy = false;

  protected readonly settings = inject(ScreenSettings);
  protected readonly messages = inject(Messages).withDefaults({ toast: { duration: 2500 } });
  protected readonly held = new Held(inject(DestroyRef));

  protected isConfirmed(subHeader?: string) {
    return confirmOrCancel(this.messages, this.held, { subHeader });
  }

  protected async attempt(work: () => Promise<unknown>, whatFailed: string, ifDone?: string) {
    this.isBusy = true;
    try {
      await work();
      if (ifDone) this.messages.toast(ifDone);
    } catch (error) {
      tellFailure(this.messages, whatFailed, error);
    } finally {
      this.isBusy = false;
    }
  }
}

export async function confirmOrCancel(
  messages: Messages,
  held: Held,
  { header, subHeader = '정말 삭제 하시겠습니까?' }: { header?: string; subHeader?: string },
) {
  const answer = await askOnce(held, 'question', () => messages.confirm({ header, subHeader, ok: 'OK' }));
  if (answer === false) messages.toast('Cancel');
  return !!answer;
}

/** "[ +2 ]" after a heading. */
export const countMark = (list: readonly unknown[]) => (list.length ? `[ +${list.length} ]` : '');
