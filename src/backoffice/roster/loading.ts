/*
 * Keeps the page's members and records in step with the user, the shop and the week.
 * `followSession` compares the state before and after a change and reopens what depends on the
 * difference, while `getStaff` and `getAttenderWeek` fill the lists on the shared page object.
 * Members and records may arrive in either order, so both loaders end in `showRecords`.
 */
import { type Doc, keepWatching } from '#platform';
import { addDays, type Condition, type Shop } from '#records';
import { type RosterRecord, rosterPath, timeOn } from '#records/roster';
import type { RosterPage } from './roster.page';
import { formerMembers, rosterMembers } from './rules/members';
import { viewerOf } from './rules/viewer';
import { listedRecord } from './rules/week';

/** Takes over the session's user and shop, and opens anew whatever depends on what has changed. */
export function followSession(page: RosterPage, shop: Doc<Shop>) {
  // Has to be taken first: the lines below overwrite the very fields that are compared afterwards.
  const before = { ...page.viewer, shopkey: page.shopkey, readsAll: readsAll(page) };
  page.shopkey = shop.id;
  page.shopdata = shop.data;
  page.viewer = viewerOf(page.gv.user, shop.data);
  const isOtherShop = shop.id !== before.shopkey;
  const isOtherRole = page.viewer.managable !== before.managable;

  if (isOtherShop) {
    // `loading` also holds `showRecords` back until the members of the new shop are in.
    Object.assign(page, { memberList: [], hidingMember: [], attenderList: [], loading: true, referenceDate: page.today });
    page.getThisWeek();
  }
  if (isOtherShop || isOtherRole) {
    page.viewWorktime = page.viewer.managable;
    page.viewUserIcon = page.toggleEarningCell = false;
    void page.getStaff();
  }
  if (isOtherShop || readsAll(page) !== before.readsAll) page.getAttenderWeek();
  if (isOtherShop || page.viewer.generates !== before.generates) page.watchingCode();
  page.getTotalHours();
}

const readsAll = ({ viewer, roster_options }: RosterPage) => viewer.managable || !!roster_options.memberCheckOtherShift;

/**
 * A failure sets only `failed`; the lists and `loading` stay as they were.
 */
export async function getStaff(page: RosterPage) {
  page.failed = false;
  try {
    Object.assign(page, rosterMembers(await page.held.latest('members', page.shopMembers.list(page.shopkey))));
    page.loading = false;
    showRecords(page);
  } catch (error) {
    console.warn('The members did not load.', error);
    page.failed = true;
  }
}

/**
 * The range runs from the start of the first day up to, but not including, the start of the day
 * after the last. A shift that begins late on the last evening still belongs to the week.
 */
export function getAttenderWeek(page: RosterPage) {
  const { startDate, endDate } = page.week;
  const where: Condition<RosterRecord>[] = [
    ['rosterStart', '>=', timeOn(page.shopdata, startDate, 0)],
    ['rosterStart', '<', timeOn(page.shopdata, addDays(endDate, 1), 0)],
  ];
  if (!readsAll(page)) where.push(['uid', '==', page.viewer.uid]);
  // Emptied at once, so that no records of the former query stay while the new one is under way.
  page.attenderList = [];
  page.held.open('week', () =>
    keepWatching(
      page.db,
      { collection: rosterPath(page.shopkey), where, orderBy: [['rosterStart', 'desc']] },
      {
        next: ({ docs }) => {
          // The query sorts latest first; the list is kept earliest first.
          page.attenderList = docs.map(({ id, data }) => listedRecord(page.shopdata, id, data)).reverse();
          showRecords(page);
        },
        live: isLive => {
          // Every query begins with the device's copy; only a lasting one is worth a remark.
          if (!isLive) return page.held.after('stale', 2000, () => (page.stale = true));
          page.held.release('stale');
          page.stale = false;
        },
      },
    ),
  );
}

function showRecords(page: RosterPage) {
  if (page.loading) return;
  page.memberList.push(...formerMembers(page.attenderList, [...page.memberList, ...page.hidingMember]));
  page.getTotalHours();
}
