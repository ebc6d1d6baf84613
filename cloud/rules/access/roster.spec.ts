/*
 * Tries who may see and change the working days of a shop's staff and the codes they clock in
 * with. The first table uses a shop with default settings, where the staff member can do less than
 * the leaders. The second keeps the same days and codes but changes the shop's options and
 * permissions, which shifts who may list the roster and make a code.
 */
import { deleteField, serverTimestamp, where } from 'firebase/firestore';
import { add, get, leaders, list, platform, remove, set, team, update, whoMay } from './table.fixture';
import { hoursAgo, members } from './town.fixture';

const roster = 'list/cafe/Roster';
const codes = 'list/cafe/QRcode';
const worked = (uid: string) => ({ uid, rosterStart: hoursAgo(5), attendedDate: hoursAgo(5), finishedDate: hoursAgo(1) });
/**
 * Handed to `add` as a function, so createdBy names whoever tries. The server sets the date.
 */
const newCode = (uid: string) => ({ createdBy: { uid }, createdDate: serverTimestamp() });
/**
 * The first three days belong to the staff member and the fourth to the manager, which separates
 * changing one's own day from changing a colleague's. The new code is dated an hour ahead, so it
 * is still good whenever the table runs.
 */
const stored = {
  [`${roster}/planned`]: { ...worked('staff'), rosterArr: ['AM 9:00 ~ PM 5:00'] },
  [`${roster}/unplanned`]: worked('staff'),
  [`${roster}/corrected`]: { ...worked('staff'), breaktime: 1, modified: true },
  [`${roster}/colleague`]: worked('manager'),
  [`${codes}/old`]: { createdDate: hoursAgo(1), expired: null },
  [`${codes}/new`]: { createdDate: hoursAgo(-1), expired: null },
};

// Rows that end in `team` include the staff member, those with `leaders` do not. A query is
// refused as a whole rather than filtered, so staff must narrow the list to their own uid. The
// break of 0.5 hours is sent along with its parts, 0 hours and 30 minutes.
whoMay('the roster', stored, [
  ['list it', list(roster), leaders],
  ["list the staff member's days", list(roster, where('uid', '==', 'staff')), team],
  ['clock in without a code', add(roster, uid => ({ uid, rosterStart: serverTimestamp(), attendedDate: serverTimestamp() })), leaders],
  ['move the start', update(`${roster}/planned`, { attendedDate: hoursAgo(9) }), leaders],
  ['finish without a code', update(`${roster}/planned`, { finishedDate: serverTimestamp() }), leaders],
  ['make the day a holiday', update(`${roster}/planned`, { holiday: true }), leaders],
  ['enter the break', update(`${roster}/planned`, { breaktime: 0.5, break_hours: 0, break_mins: 30 }), team],
  ['enter a negative break', update(`${roster}/planned`, { breaktime: -2 }), leaders],
  ['take it out of a corrected day', update(`${roster}/corrected`, { breaktime: null, break_hours: null, break_mins: null }), team],
  ["enter a colleague's break", update(`${roster}/colleague`, { breaktime: 0.5 }), leaders],
  ['take back start and finish', update(`${roster}/planned`, { attendedDate: deleteField(), finishedDate: deleteField() }), team],
  ['take back only the finish', update(`${roster}/planned`, { finishedDate: deleteField() }), leaders],
  ['delete a day without shifts', remove(`${roster}/unplanned`), team],
  ['delete a day with shifts', remove(`${roster}/planned`), leaders],
  ['share the schedule', update('list/cafe', { 'roster_options.memberCheckOtherShift': true }), leaders],
  ['list the codes', list(codes), leaders],
  ['make a code', add(codes, newCode), leaders],
  ['make one that lasts', add(codes, uid => ({ ...newCode(uid), createdDate: hoursAgo(-24) })), []],
  ['end an old one', update(`${codes}/old`, { expired: true }), leaders],
  ['end one that is still good', update(`${codes}/new`, { expired: true }), []],
  ['note an expense', set('list/cafe/expense/a', { amount: 1 }), team],
]);

// An entry for list/cafe replaces the town's whole document, so uid and members have to be
// repeated here. The owner has no entry among the permissions and may still make a code, while the
// manager's false shuts out a leader who could do so in the table above.
whoMay(
  'a shared roster, where staff make the codes and the manager must not',
  {
    ...stored,
    'list/cafe': { uid: 'owner', members, roster_options: { memberCheckOtherShift: true } },
    'list/cafe/private/permissions': { staff: { rosterQR_generator: true }, manager: { rosterQR_generator: false } },
  },
  [
    ['list it', list(roster), team],
    ["read a colleague's wages", get('user/manager'), ['manager', ...platform]],
    ['make a code', add(codes, newCode), ['staff', 'owner', ...platform]],
  ],
);
