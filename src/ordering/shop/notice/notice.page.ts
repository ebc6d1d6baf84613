/*
 * Shows a notice in a dialog, stores what is changed in it and tells the opener how it ended. The
 * tick is stored at once, through toggleAutoPopup, while the text waits for save. Both go through
 * store, which reports a failure itself and answers with a boolean. The opener learns of a tick by
 * its callback and of a saved text by the data and role that the dialog closes with.
 */
import { Component, DestroyRef, type ElementRef, inject, Input, ViewChild } from '@angular/core';
import { FormsModule } from '@angular/forms';
import { IonButton } from '@ionic/angular/ion-button';
import { IonCheckbox } from '@ionic/angular/ion-checkbox';
import { IonIcon } from '@ionic/angular/ion-icon';
import { checkmark, closeCircle } from 'ionicons/icons';
import { GlobalVarService } from '#app';
import { Database, Held } from '#platform';
import { type Changes, type Shop, shopPath } from '#records';
import { Dialogs, type Inputs, Messages, tellFailure, tellIfQueued, useIcons } from '#ui';
import { FormattedTextPipe, harmlessHtml } from '#ui/formatted-text';
import { viewerOf } from '../shop/viewer';
import { FormatBarComponent } from './format-bar.component';

useIcons({ checkmark, closeCircle });

/** A tap that was meant for the menu must not close the notice unread. */
const CLOSABLE_AFTER_MS = 700;

/** The shop's notice. Its managers decide here whether it pops up, and administrators format it in place. */
@Component({
  selector: 'app-notice',
  imports: [FormatBarComponent, FormattedTextPipe, FormsModule, IonButton, IonCheckbox, IonIcon],
  templateUrl: './notice.page.html',
  styleUrl: './notice.page.scss',
})
export class NoticePage {
  /**
   * Declared for the type checker alone: no field is created, so there is nothing to read at run
   * time.
   */
  declare readonly opensWith: Inputs<NoticePage, 'key' | 'notice' | 'autoPopupNotice', 'autoPopupStored'>;
  declare readonly closesWith: { notice: string; notice_form: string; autoPopupNotice: boolean };

  @Input() key = '';
  /** Markup, which is made harmless where it is shown. */
  @Input() notice = '';
  @Input() autoPopupNotice = false;
  @Input() autoPopupStored?: (on: boolean) => void;
  @ViewChild('editor') editor?: ElementRef<HTMLElement>;

  private readonly gv = inject(GlobalVarService);
  private readonly db = inject(Database);
  private readonly dialogs = inject(Dialogs);
  private readonly messages = inject(Messages);
  private readonly held = new Held(inject(DestroyRef));

  closable = false;

  get viewer() {
    return viewerOf(this.gv.user, this.key);
  }

  /**
   * Ionic calls this when the opening transition has ended, so the delay counts from then.
   */
  ionViewDidEnter() {
    this.held.after('closable', CLOSABLE_AFTER_MS, () => (this.closable = true));
  }

  /**
   * Expects the tick to have changed already: it stores that value, and on failure turns it back.
   */
  async toggleAutoPopup() {
    const on = this.autoPopupNotice;
    if (await this.store({ notice_autopopup: on })) this.autoPopupStored?.(on);
    else this.autoPopupNotice = !on;
  }

  async save() {
    const block = this.editor?.nativeElement;
    if (!block) return;
    // Read before the await, so a tick changed during the save cannot make the returned value
    // differ from the stored one.
    const { autoPopupNotice } = this;
    const notice = block.innerText.trim();
    // An emptied block keeps a line break, which would pop up as a blank notice.
    const notice_form = notice || block.querySelector('img') ? harmlessHtml(block.innerHTML).trim() : '';
    // After a failure the dialog stays open, and the edited text with it.
    if (await this.store({ notice, notice_form, notice_autopopup: autoPopupNotice }))
      await this.dialogs.close(this, { notice, notice_form, autoPopupNotice }, 'save');
  }

  /**
   * Closes without data; the role alone tells the opener to go on to the plain editor.
   */
  edit() {
    return this.dialogs.close(this, undefined, 'edit');
  }

  close() {
    return this.dialogs.close(this);
  }

  /**
   * False means that the person has been told already, so callers only undo or stay.
   */
  private async store(changes: Changes<Shop>) {
    try {
      const outcome = await this.db.update(shopPath(this.key), changes);
      tellIfQueued(this.messages, outcome);
      return true;
    } catch (error) {
      tellFailure(this.messages, 'The notice was not saved.', error);
      return false;
    }
  }
}
