import { arrayUnion } from '#platform';
import { menuItemPath, menuPath, type Shop, shopCodesPath, shopPath, shopRolesPath, storedMenuItem, userPath } from '#records';
import { rich } from '#ui';
import { withoutImagePaths } from '../copy/image-paths';
import type { DeveloperToolsService } from './developer-tools.service';

export interface CopyTarget {
  shopkey: string;
  /** Made by this copy, as against one whose key was entered. */
  created: boolean;
}

const DONE = '완료.';
const PATHS_DROPPED = '복사된 이미지의 Path(ref)는 지웁니다.';
const SHARED_FILES = '복사된 메뉴의 이미지를 지우면 원본도 지워집니다.';

const copyOf = <Fields extends object>(record: Fields, keepPath: boolean) => (keepPath ? record : withoutImagePaths(record));

/** A key with a slash in it would name another document than a shop. */
const readShop = async ({ db }: DeveloperToolsService, key: string) =>
  key.includes('/') ? undefined : db.get(shopPath(key), { serverOnly: true });

const readMenu = ({ db }: DeveloperToolsService, key: string) => db.list({ collection: menuPath(key) }, { serverOnly: true });

/** What belongs to a shop's settings, but is kept where customers cannot read it. */
const readPrivate = ({ db }: DeveloperToolsService, key: string) => Promise.all([db.get(shopCodesPath(key)), db.get(shopRolesPath(key))]);

export async function copyShop(tools: DeveloperToolsService, fromkey?: string, tokey?: string) {
  const typed = await tools.messages.form({
    header: 'DEV용 가게 복사',
    message: rich`tokey가 없으면 shop add <br/> tokey가 있으면 메뉴 복사`,
    fields: {
      fromkey: { label: 'From', placeholder: 'from shopkey (required)', value: fromkey ?? tools.gv.user?.shopkey },
      tokey: { label: 'To', placeholder: 'to shopkey (empty will create new)', value: tokey },
      keepPath: { label: 'PATH images', placeholder: 'Keep Path (ref) - y/N' },
      overwrite: { label: 'Overwrite Shop', placeholder: 'tokey가 있을때 shop을 덮어쓸지 - y/N' },
    },
    buttons: ['Cancel', 'Confirm'],
    check: values => !!values.fromkey.trim() || 'no from shopkey',
  });
  if (!typed) return;
  const [source, target] = [typed.values.fromkey.trim(), typed.values.tokey.trim()];
  const keepPath = typed.values.keepPath === 'y';

  const shop = await readShop(tools, source);
  if (!shop) return void tools.messages.toast(`There is no shop "${source}".`);
  if (!target) return tools.copyShopConfirm(shop, source, keepPath);
  if (!(await readShop(tools, target))) return void tools.messages.toast('대상 가게 (toKey)가 잘못되었거나 가게를 찾을 수 없습니다.');
  if (typed.values.overwrite === 'y' && target !== source) await overwrite(tools, copyOf(shop, keepPath), source, target);
  await tools.doCopyMenus(source, { shopkey: target, created: false }, keepPath);
}

async function overwrite(tools: DeveloperToolsService, shop: Shop, source: string, target: string) {
  const [codes, roles] = await readPrivate(tools, source);
  await tools.db.batch(writes => {
    writes.update(shopPath(target), { ...shop });
    if (codes) writes.merge(shopCodesPath(target), codes);
    if (roles) writes.merge(shopRolesPath(target), roles);
  });
}

export async function copyShopConfirm(tools: DeveloperToolsService, shop: Shop, source: string, keepPath: boolean) {
  const paths = keepPath ? `이미지 Path도 복사 합니다. (* ${SHARED_FILES})` : PATHS_DROPPED;
  const message = rich`${shop.name} 을 복사 생성합니다.<br/> 현재 유저의 shoplist에도 manager로 추가 됩니다.<br/>${paths}`;
  const uid = tools.gv.user?.uid;
  if (!uid || !(await tools.messages.confirm({ header: '생성하는 가게를 확인해 주세요.', message, ok: 'Confirm' }))) return;

  const shopkey = tools.db.newId();
  const name = `Copied ${shop.name ?? ''}`;
  const [[codes, roles], profile] = await Promise.all([readPrivate(tools, source), tools.db.get(userPath(uid))]);
  const joins = !!profile?.shoplist?.length;
  await tools.db.batch(writes => {
    writes.set(shopPath(shopkey), { ...copyOf(shop, keepPath), name, namelower: `copied${shop.namelower ?? ''}` });
    if (codes) writes.set(shopCodesPath(shopkey), codes);
    writes.set(shopRolesPath(shopkey), { ...roles, ...(joins && { [uid]: 'manager' }) });
    if (joins) writes.update(userPath(uid), { shoplist: arrayUnion({ shopkey, shopname: name, role: 'manager' as const }) });
  });
  tools.messages.toast(`가게 복사됨: ${name}`);
  await tools.doCopyMenus(source, { shopkey, created: true }, keepPath);
}

export async function doCopyMenus(tools: DeveloperToolsService, source: string, target: CopyTarget, keepPath: boolean) {
  const paths = keepPath ? `이미지 Path도 복사 합니다. (${SHARED_FILES})` : PATHS_DROPPED;
  const message = rich`<b>${target.created ? '생성된 가게' : '입력한 가게'}</b>로 모든 메뉴를 복사 합니다.<br/>${paths}`;
  if (!(await tools.messages.confirm({ header: '메뉴 복사', message, ok: 'Confirm' }))) return;
  const items = await readMenu(tools, source);
  await tools.db.batch(writes => {
    for (const { data } of items) writes.set(menuItemPath(target.shopkey, tools.db.newId()), copyOf(storedMenuItem(data), keepPath));
  });
  tools.messages.toast(DONE);
}

/** Repairs a menu that was copied with its paths. Only the picture fields are written, so an edit made meanwhile stays. */
export async function clearImagePaths(tools: DeveloperToolsService, shopkey: string) {
  if (!(await tools.messages.confirm({ header: 'Clear All Menus Path', ok: 'Confirm' }))) return;
  const items = await readMenu(tools, shopkey);
  await tools.db.batch(writes => {
    for (const { id, data } of items) {
      const { img, imgthumb, imglist, imgthumblist } = data;
      writes.update(menuItemPath(shopkey, id), withoutImagePaths({ id, img, imgthumb, imglist, imgthumblist }));
    }
  });
  tools.messages.toast(DONE);
}
