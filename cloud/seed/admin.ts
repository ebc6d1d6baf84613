/*
 * Fills the store with one pending shop and the people around it. The first ten names become users
 * with a role in the shop, and all twelve become applicants with papers. The licence picture is
 * awaited first, because the batch callback is not async and needs its address ready. Dates count
 * back from now, so the ages are the same whenever the seed runs.
 */
import { HOUR_MS, type ShopPart, type ShopRole, ShopStatus, slugOf } from '#records';
import type { Seeding } from './seeding';

const shop = { key: 'longtable', name: 'The Long Table' };
const partlist: ShopPart[] = [
  { partkey: 'kitchen', title: 'Kitchen' },
  { partkey: 'floor', title: 'Floor' },
];
const NAMES = 'Ana Silva,Bo Chen,Cara Walsh,Dylan Reid,Emi Mori,Farid Aziz,Gia Russo,Hugo Blanc,Isla Grant,Jai Singh,Kai Lund,Lena Vogt';
const names = NAMES.split(',');
const hoursAgo = (hours: number) => new Date(Date.now() - hours * HOUR_MS);
/**
 * The sum is done before it becomes text: 0 gives +61400000101. Users take 0 to 9 and applicants
 * 20 to 31, so no number is shared.
 */
const mobileOf = (at: number) => `+${61_400_000_101 + at}`;

/** What the platform's staff look at. None of these people can sign in. */
export async function seedAdmin(seeding: Seeding) {
  const shapes = '<rect x="-70" y="-45" width="140" height="90" rx="10" fill="#FFF"/><circle cx="-35" cy="-5" r="18" fill="#FF7952"/>';
  const { img: licence } = await seeding.picture('userdetail/example-licence', { ground: '#E9E9E6', shapes }, { uid: 'applicant-0' });

  seeding.documents.batch(batch => {
    const roles: Record<string, ShopRole> = {};
    for (const [at, name] of names.slice(0, 10).entries()) {
      // Also fills the roles map, whose keys become the member list below. Place 0 is the owner, 1
      // and 2 are managers, and 3 to 9 are staff.
      const role = (roles[slugOf(name)] = at === 0 ? 'owner' : at < 3 ? 'manager' : 'staff');
      // Places 0 to 3 have no part. After them the parts alternate: 4 is in the kitchen, 5 on the
      // floor.
      const entry = { shopkey: shop.key, shopname: shop.name, role, part: at > 3 ? partlist[at % 2] : null };
      const current = { shopkey: shop.key, shopname: shop.name, shopowner: role, shoppart: entry.part, shoplist: [entry] };
      batch.set(`user/${slugOf(name)}`, {
        name,
        contact: mobileOf(at),
        accounttype: 'Business',
        createdDate: hoursAgo(24 + at),
        ...current,
      });
    }
    // One id stands twice, and one has no user.
    const members = [...Object.keys(roles), 'jaisingh', 'long-gone'];
    const listed = { name: shop.name, namelower: slugOf(shop.name), searchKeyword: ['the', 'long', 'table'], lastupdate: hoursAgo(30) };
    // Keys keep the order in which they were added, so the first member is the owner.
    batch.set(`list/${shop.key}`, { ...listed, status: ShopStatus.pending, uid: members[0], members, partlist });
    batch.set(`list/${shop.key}/private/roles`, roles);

    for (const [at, desc] of ['Takeaway QR', 'Window', 'Flyer'].entries()) {
      const scans = { shopnanme: shop.name, desc, count: 48 - at * 17, lastScanedDate: hoursAgo(1 + at * 20) };
      batch.set(`ananlytics/${shop.key}/performance/${slugOf(desc)}`, scans);
    }

    for (const [at, name] of names.entries()) {
      const person = { name, email: `${slugOf(name)}@example.com`, mobile: mobileOf(20 + at), city: 'Brisbane', vehicle: 'Bicycle' };
      // Only applicants 0, 3, 6 and 9 have a licence, and all four show the same picture.
      const papers = { licence: at % 3 ? '' : licence, passport: '', visa: '', abn: 'later' };
      batch.set(`userdetail/applicant-${at}`, { ...person, ...papers, state: 'pending', createdDate: hoursAgo(5 + at * 9) });
    }

    batch.set('cartOrderData/without-order', {
      orderinfo: { orderno: '731904', orderdate: hoursAgo(2), ordertotal: 11, paid: 'app-paid', pickup: 'pickup', name: 'Kai Lund' },
      detail: { shopkey: shop.key, shopname: shop.name, state: 1, item: [{ menuname: 'Latte', menuprice: 5.5, quantity: 2, total: 11 }] },
    });
  });
}
