/** A new set, with the member if it was not in it, else without. */
export function flipped<Member>(members: ReadonlySet<Member>, member: Member): ReadonlySet<Member> {
  const next = new Set(members);
  return next.delete(member) ? next : next.add(member);
}
