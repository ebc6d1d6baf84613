/*
 * Lets an administrator write a news entry and add it to the database. The form's fields live on
 * the page, and posting is open once all four are filled and no other post is running.
 */
import { Component, inject } from '@angular/core';
import { GlobalVarService } from '#app';
import { Database, serverTime } from '#platform';
import { newsPath } from '#records';
import { Messages, tellFailure, tellIfQueued } from '#ui';
import { UiModule } from '#ui/controls';
import { AdminHeaderComponent } from '../lists/admin-header.component';

/** Posts news in the older form, which only administrators get to see. */
@Component({
  selector: 'app-other',
  imports: [UiModule, AdminHeaderComponent],
  templateUrl: './other.page.html',
  styleUrl: './other.page.scss',
})
export class OtherPage {
  private readonly gv = inject(GlobalVarService);
  private readonly db = inject(Database);
  readonly tabs = [
    { value: '0', label: 'Default' },
    { value: '1', label: 'Post News(old/v2.2.1)' },
  ];
  type?: string = '0';
  subtitle = '';
  title = '';
  content = '';
  /** The audience's code. */
  status = '';
  private isPosting = false;
  private readonly messages = inject(Messages).withDefaults({ toast: { duration: 2200 } });

  /**
   * The status is kept as text, so a code of '0' counts as filled in; as a number it would be
   * falsy.
   */
  get canPost() {
    return !!(this.subtitle && this.title && this.content && this.status) && !this.isPosting;
  }

  async post() {
    if (!this.gv.user?.admin || !this.canPost) return;
    const { subtitle, title, content } = this;
    this.isPosting = true;
    try {
      const { outcome } = await this.db.add(newsPath, { subtitle, title, content, status: Number(this.status), postdate: serverTime() });
      tellIfQueued(this.messages, outcome, 'Post added.');
      // Clears the form after a queued post as well. An error skips this line, so what was typed
      // can be sent again.
      this.subtitle = this.title = this.content = this.status = '';
    } catch (error) {
      tellFailure(this.messages, 'The post was not added.', error);
    } finally {
      this.isPosting = false;
    }
  }
}
