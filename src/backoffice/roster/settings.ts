import { inject } from '@angular/core';
import { ShopMembers, tellMembersFailure } from '#admin';
import { Database } from '#platform';
import { type RosterOptions, shopPath } from '#records';
import { rich } from '#ui';
import { canGenerate, type RosterMember } from './rules/members';
import type { RosterSession } from './session';
import type { WeekRecords } from './week-records';

const SHARING = [
  { field: 'memberCheckOtherShift', label: 'Share Schedule', note: 'Member can check other schedules' },
  { field: 'memberCheckOtherAttend', label: 'Share Worked hour', note: 'Member can check other worked hours (required Share Schedule)' },
  { field: 'memberSeeTotalAttend', label: 'Total Worked Hour', note: 'Member can see total worked hour and attended rate' },
] as const;

/** What staff may see, from when somebody is late, and what each member earns and may do. */
export class RosterSettings {
  private readonly db = inject(Database);
  private readonly shopMembers = inject(ShopMembers);
  readonly sharing = SHARING;
  saving = false;

  constructor(
    private readonly session: RosterSession,
    private readonly records: WeekRecords,
  ) {}

  /** Only the given options are written. The live shop shows them at once, and takes them back when they are refused. */
  async updateRosterOption(roster_options: RosterOptions) {
    this.saving = true;
    await this.session.write('The setting was not saved.', this.db.merge(shopPath(this.session.shopkey), { roster_options }));
    this.saving = false;
  }

  share(field: keyof RosterOptions, on: boolean) {
    return this.updateRosterOption({ [field]: on });
  }

  async lateTimeSetting() {
    const typed = await this.session.ask(messages =>
      messages.prompt({
        header: 'Late Time',
        message: 'From what time do you want to mark late?',
        field: { type: 'number', label: 'Late Time', placeholder: '(minutes)', min: 0, value: this.session.roster_options.lateTimeFrom },
        ok: 'Save',
      }),
    );
    if (typed === undefined) return;
    const lateTimeFrom = Number(typed) > 0 ? Number(typed) : null;
    await this.updateRosterOption({ lateTimeFrom, displayLateTime: !!lateTimeFrom });
  }

  async hourlyWageSetting(member: RosterMember) {
    const rate = (label: string, placeholder: string, value?: string | null) =>
      ({ type: 'number', label, placeholder, value, min: 0, attributes: { inputmode: 'decimal', step: 'any' } }) as const;
    const answer = await this.session.ask(messages =>
      messages.form({
        header: 'Hourly Wage',
        message: rich`Set hourly wage for ${member.name || 'this member'}<br/> e.g. $20 per hour => 20`,
        fields: {
          weekday: rate('Weekday', 'Weekday rate', member.wage?.weekday),
          weekend: rate('Weekend', 'Weekend rate', member.wage?.weekend),
          holiday: rate('Holiday', 'Public holiday rate', member.wage?.holiday),
        },
        buttons: ['Cancel', 'Save'],
      }),
    );
    if (!answer) return;
    try {
      member.wage = await this.shopMembers.setWages(this.session.shopkey, member.uid, answer.values);
      this.records.getTotalHours();
      this.session.messages.toast('Saved');
    } catch (error) {
      tellMembersFailure(this.session.messages, 'The wage was not saved.', error);
    }
  }

  async toggleRoleicon(member: RosterMember) {
    if (!this.session.viewer.plans) return;
    const allowed = !canGenerate(member);
    const buttons = [allowed ? 'Can generate' : 'Can not generate', 'Cancel'];
    if (!(await this.session.ask(messages => messages.sheet({ header: 'Make this user can generate QR Code', buttons })))) return;
    try {
      await this.shopMembers.setCanGenerate(this.session.shopkey, member.uid, allowed);
      member.shopPermission = { ...member.shopPermission, rosterQR_generator: allowed };
      this.records.getTotalHours();
    } catch (error) {
      tellMembersFailure(this.session.messages, 'The permission was not changed.', error);
    }
  }
}
