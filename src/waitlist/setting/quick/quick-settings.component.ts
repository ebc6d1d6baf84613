/*
 * Lets staff switch the waitlist on or off, word the closed message and set how waiting time is
 * worked out. Each handler gets its value, from a question or the toggle, and hands store the
 * fields to write in the shop's document. The settings shown are an input that is never altered
 * here, so a stored choice appears once the parent passes in new settings. Failures and queued
 * writes are told in store, which leaves the handlers only their success messages.
 */
import { Component, DestroyRef, inject, Input } from '@angular/core';
import { Database, Held, serverTime } from '#platform';
import { type Changes, type Shop, shopPath, type WaitMode } from '#records';
import { waitSettings } from '#records/waitlist';
import { askOnce, Messages, rich, tellFailure, tellIfQueued } from '#ui';
import { UiModule } from '#ui/controls';
import { askForInterval } from '../intervals';

/**
 * The record type makes the compiler demand a name for every WaitMode, so a new mode cannot be
 * left without a button text.
 */
const MODE_NAMES: Record<WaitMode, string> = { variable: 'Variable', fixed: 'Fixed', auto: 'Auto', off: 'Off' };

/** What staff change in the course of an evening. Each choice is stored at once. */
@Component({
  selector: 'app-waitlist-quick-settings',
  imports: [UiModule],
  template: `
    <div class="sv-card">
      <ion-button class="text" fill="clear" color="dark" (click)="editClosedText()">
        <ion-icon slot="start" name="power" aria-hidden="true" [color]="settings.waitAvailable ? 'success' : 'medium'" />
        Waitlist {{ settings.waitAvailable ? 'Available' : 'Not In Use' }}
      </ion-button>
      <ion-toggle aria-label="Waitlist" [checked]="settings.waitAvailable" (ionChange)="toggleWaitlistStatus($event.detail.checked)" />
    </div>
    <div class="sv-card">
      <b class="text">Quick Wait Time</b>
      <ion-button color="light" size="small" (click)="selectIntervalWork()">{{ modeNames[settings.waitIntervalWork] }}</ion-button>
      @if (settings.waitIntervalWork !== 'off') {
        <ion-button color="light" size="small" (click)="selectTimeInterval()">{{ settings.timeinterval ?? '–' }} min</ion-button>
      }
    </div>
  `,
  styles: `
    :host {
      display: grid;
      grid-template-columns: repeat(auto-fit, minmax(min(100%, 20rem), 1fr));
      gap: var(--sv-8) var(--sv-16);
    }
    .sv-card {
      display: flex;
      align-items: center;
      gap: var(--sv-4);
      padding-block: var(--sv-4);
    }
    .text {
      --padding-start: 0;
      margin-inline: 0 auto;
      font-weight: 650;
      ion-icon {
        margin-inline-start: 0;
      }
    }
    /* The button cuts off whatever stands out on a side without padding. */
    .text ion-icon {
      margin-inline-start: 0;
    }
  `,
})
export class QuickSettingsComponent {
  @Input({ required: true }) shopkey = '';
  /**
   * The default only fills the field until the parent's value is bound, so that it is never
   * undefined.
   */
  @Input({ required: true }) settings = waitSettings();

  private readonly db = inject(Database);
  private readonly messages = inject(Messages);
  private readonly held = new Held(inject(DestroyRef));
  /**
   * A template reaches only members of its class, so the constant is exposed through one.
   */
  protected readonly modeNames = MODE_NAMES;

  async toggleWaitlistStatus(available: boolean) {
    // The dotted key names a single field inside waitconfig, so the other settings there are not
    // part of the write. Without a stored result no success is announced, since store has already
    // told staff why.
    if (!(await this.store({ 'waitconfig.waitAvailable': available }))) return;
    const told = available ? 'Now customers can register for the waitlist.' : 'Waitlist has been disabled.';
    this.messages.toast(told, { duration: 2000, position: 'middle', color: 'danger', cssClass: 'middleToast' });
  }

  async editClosedText() {
    const text = await askOnce(this.held, 'closed text', () =>
      this.messages.prompt({
        header: 'Closed Message',
        message: rich`Default Message: <br/>Currently, Waitlist has been closed.<br/>We look forward to welcoming you soon<i>!</i>`,
        field: { label: 'Message', placeholder: 'Enter customer', value: this.settings.waitClosedText },
        ok: 'Save',
      }),
    );
    // Compared with undefined, which stands for a prompt that was left, so a message that was
    // emptied on purpose is still saved.
    if (text !== undefined && (await this.store({ 'waitconfig.waitClosedText': text })))
      this.messages.toast('Closed Message has been updated.');
  }

  async selectIntervalWork() {
    const mode = await askOnce(this.held, 'mode', () =>
      this.messages.sheet({
        header: 'Wait Time Works',
        buttons: [
          { text: 'Variable per Team', value: 'variable' },
          { text: 'Fixed Wait Time', value: 'fixed' },
          { text: 'Auto-Calculated', value: 'auto' },
          { text: 'Off', value: 'off', role: 'destructive' },
          'Cancel',
        ],
      }),
    );
    // "Cancel" comes back as its own text and would otherwise be stored as a mode. The mode and
    // updatedate go into one write, so neither can be stored without the other; the toggle and the
    // closed message leave updatedate alone.
    if (mode && mode !== 'Cancel') await this.store({ 'waitconfig.waitIntervalWork': mode, 'waitconfig.updatedate': serverTime() });
  }

  async selectTimeInterval() {
    const minutes = await askForInterval(this.messages, this.held);
    // A typed 0 is a number of minutes like any other here; a plain truth test would drop it as if
    // nothing had been chosen.
    if (minutes !== undefined) await this.store({ 'waitconfig.timeinterval': minutes, 'waitconfig.updatedate': serverTime() });
  }

  /** Whether the server has it. Anything else is told here. */
  private async store(changes: Changes<Shop>): Promise<boolean> {
    try {
      const outcome = await this.db.update(shopPath(this.shopkey), changes);
      // Told before returning, because the callers get the same false for a queued write as for a
      // failed one and cannot tell them apart.
      tellIfQueued(this.messages, outcome);
      return outcome === 'stored';
    } catch (error) {
      // The handlers have no catch of their own, so an error ends here and becomes false.
      tellFailure(this.messages, 'The setting was not saved.', error);
      return false;
    }
  }
}
