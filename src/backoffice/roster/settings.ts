import { tellMembersFailure } from '#admin';
import { type RosterOptions, shopPath } from '#records';
import { rich } from '#ui';
import type { RosterPage } from './roster.page';
import { canGenerate, type RosterMember } from './rules/members';

export const SHARING = [
  { field: 'memberCheckOtherShift', label: 'Share Schedule', note: 'Member can check other schedules' },
  { field: 'memberCheckOtherAttend', label: 'Share Worked hour', note: 'Member can check other worked hours (required Share Schedule)' },
  { field: 'memberSeeTotalAttend', label: 'Total Worked Hour', note: 'Member can see total worked hour and attended rate' },
] as const;

/** Only the given options are written. The live shop shows them at once, and takes them back when they are refused. */
export async function updateRosterOption(page: RosterPage, roster_options: RosterOptions) {
  page.saving = true;
  await page.write('The setting was not saved.', page.db.merge(shopPath(page.shopkey), { roster_options }));
  page.saving = false;
}

export async function lateTimeSetting(page: RosterPage) {
  const typed = await page.ask(messages =>
    messages.prompt({
      header: 'Late Time',
      message: 'From what time do you want to mark late?',
      field: { type: 'number', label: 'Late Time', placeholder: '(minutes)', min: 0, value: page.roster_options.lateTimeFrom },
      ok: 'Save',
    }),
  );
  if (typed === undefined) return;
  const lateTimeFrom = Number(typed) > 0 ? Number(typed) : null;
  await page.updateRosterOption({ lateTimeFrom, displayLateTime: !!lateTimeFrom });
}

export async function hourlyWageSetting(page: RosterPage, member: RosterMember) {
  const rate = (label: string, placeholder: string, value?: string | null) =>
    ({ type: 'number', label, placeholder, value, min: 0, attributes: { inputmode: 'decimal', step: 'any' } }) as const;
  const answer = await page.ask(messages =>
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
    member.wage = await page.shopMembers.setWages(page.shopkey, member.uid, answer.values);
    page.getTotalHours();
    page.messages.toast('Saved');
  } catch (error) {
    tellMembersFailure(page.messages, 'The wage was not saved.', error);
  }
}

export async function toggleRoleicon(page: RosterPage, member: RosterMember) {
  if (!page.viewer.plans) return;
  const allowed = !canGenerate(member);
  const buttons = [allowed ? 'Can generate' : 'Can not generate', 'Cancel'];
  if (!(await page.ask(messages => messages.sheet({ header: 'Make this user can generate QR Code', buttons })))) return;
  try {
    await page.shopMembers.setCanGenerate(page.shopkey, member.uid, allowed);
    member.shopPermission = { ...member.shopPermission, rosterQR_generator: allowed };
    page.getTotalHours();
  } catch (error) {
    tellMembersFailure(page.messages, 'The permission was not changed.', error);
  }
}
