/*
 * Lists a project's TVs with the pictures and the note that each would show, and lets the control
 * page add, renew or remove one. Reading joins two documents: the TV's own and the shop named by
 * its `shopkey`, from whose screen settings `showing` picks by mode.
 */
import { randomInt, randomUUID } from 'node:crypto';
import { type Shop, shopPath } from '#records';
import { screenConfigOf, type TvDisplay, tvPath, tvsPath } from '#records/screens';
import type { Panel } from '../panel';

/**
 * The upper bound is exclusive, so pins run from 100000 to 999999 and have six digits without
 * padding.
 */
const newPin = () => String(randomInt(100_000, 1_000_000));

/** What a TV would show of the shop's settings in its mode. */
function showing({ uuid, display_mode: mode }: TvDisplay, shop: Shop | undefined) {
  const { wait, voice, digitalSignage } = screenConfigOf(shop);
  if (mode === 'wait' || mode === 'waitlist')
    return { pictures: [wait.icon, ...wait.images], note: `${voice.option.descript}: "${voice.customerMessage}"` };
  const list = mode === 'Digital Signage' ? digitalSignage.find(each => each.uuid === uuid) : undefined;
  return { pictures: list?.images ?? [], note: list && `${list.animationType}, ${list.duration} ms` };
}

/** Plays the TVs, whose display app is no part of this system. */
export const tvs: Panel = {
  async read(cloud, project) {
    // Loaded when it is needed, because it is large.
    const { toSVG } = await import('bwip-js/node');
    const documents = cloud.firestore.project(project);
    return documents.list<TvDisplay>({ collection: tvsPath, limit: 50 }).map(({ id, data }) => {
      const { pictures, note } = showing(data, data.shopkey ? documents.get<Shop>(shopPath(data.shopkey)) : undefined);
      // `id` follows the spread, so the document's id wins over a field of that name. Picture
      // addresses that are empty or cannot be parsed become `[]`, which `flatMap` drops.
      return {
        ...data,
        id,
        note,
        pictures: pictures.flatMap(({ url }) => (url && URL.parse(url, cloud.origin)?.href) || []),
        qr: toSVG({ bcid: 'qrcode', text: data.uuid || id }),
      };
    });
  },
  actions: {
    // The document's id and its `uuid` field are drawn separately and differ: `renew` and `remove`
    // go by the id, the QR code and the signage lookup by the field.
    add: (cloud, project) => cloud.firestore.project(project).set(tvPath(randomUUID()), { uuid: randomUUID(), pincode: newPin() }),
    renew: (cloud, project, input) => cloud.firestore.project(project).update(tvPath(input.id('id')), { pincode: newPin() }),
    remove: (cloud, project, input) => cloud.firestore.project(project).delete(tvPath(input.id('id'))),
  },
};
