import type { SessionUser } from '#app';
import { isOwner, isOwnerOrManager, type RosterOptions, type Shop } from '#records';

export type RosterViewer = ReturnType<typeof viewerOf>;

/** What the person at the screen may do and see. */
export function viewerOf(user: SessionUser | null | undefined, { testfeature }: Shop) {
  const developer = !!user?.developer;
  const plans = isOwnerOrManager(user?.shopowner);
  const managable = plans || !!user?.admin;
  return {
    uid: user?.uid ?? '',
    developer,
    /** Changes shifts, hours and holidays. */
    plans,
    /** Sees everybody. */
    managable,
    generates: user?.shopPermission?.rosterQR_generator ?? managable,
    setsLateness: developer || (managable && !!testfeature?.rosterLatetime),
    seesEarnings: developer || (isOwner(user?.shopowner) && !!testfeature?.rosterEarning),
  };
}

/** What the viewer sees of one member's row. */
export function sightOf(viewer: RosterViewer, uid: string, options: RosterOptions, viewWorktime: boolean) {
  if (viewer.managable) return { row: true, attendance: viewWorktime, lateness: !!options.lateTimeFrom };
  const own = viewer.uid === uid;
  const attendance = own || !!options.memberCheckOtherAttend;
  return { row: own || !!options.memberCheckOtherShift, attendance, lateness: attendance && !!options.displayLateTime };
}
