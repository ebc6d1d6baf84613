import type { MenuItem, UserProfile } from '#records';
import { deviceOn, type Prepared, projectWith, user } from '#testing';

export const picture = (name: string) => ({ path: `menu/${name}`, url: `/files/${name}` });
export const pictures = { img: picture('a'), imgthumb: picture('a-small'), imglist: [picture('a')], imgthumblist: [picture('a-small')] };

/** A developer whose current shop is `cafe1`. */
export async function developerAt(documents: Prepared, fields: UserProfile = {}) {
  const profile = user({ shopkey: 'cafe1', developer: true, ...fields });
  const project = await projectWith({ 'user/dev': profile, ...documents });
  const device = await deviceOn(project, { uid: 'dev' });
  device.gv.user = { uid: 'dev', shopkey: 'cafe1', developer: profile.developer, admin: profile.admin, shoplist: profile.shoplist };
  const menuOf = async (key: string) => (await project.db.list<MenuItem>({ collection: `list/${key}/menu` })).map(({ data }) => data);
  return { project, device, person: device.person, menuOf };
}
