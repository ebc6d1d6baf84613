import type { Shop, UserProfile } from '#records';
import { type DeviceOptions, deviceOn, type Prepared, projectWith, type TestProject, user } from '#testing';
import { HubView } from './frame/hub-view';
import { RegisterPage } from './register.page';

/** The hub on a device of "sam", unless told. */
export async function hubOn(project: TestProject, options: DeviceOptions = {}) {
  const device = await deviceOn(project, { uid: 'sam', session: true, ...options });
  const page = device.make(RegisterPage, {}, [HubView]);
  page.ngOnInit();
  return { page, device, person: device.person };
}

/** The shop "cafe1" with no other settings than these, its members "sam" (`who`) and "kim", and sam's hub. */
export async function openHub(settings: Shop = {}, who: UserProfile = {}, more: Prepared = {}) {
  const member = { shopkey: 'cafe1', shopname: 'Cafe' };
  const project = await projectWith({
    'list/cafe1': { name: 'Cafe', uid: 'sam', members: ['sam', 'kim'], status: 6, POSTYPE: 'table', ...settings },
    'user/sam': user({ ...member, ...who }),
    'user/kim': user(member),
    ...more,
  });
  const stored = async () => (await project.db.get('list/cafe1')) as Shop;
  const shopWrites = () => project.writes.filter(({ uid, paths }) => uid === 'sam' && paths.includes('list/cafe1'));
  return { project, stored, shopWrites, ...(await hubOn(project)) };
}
