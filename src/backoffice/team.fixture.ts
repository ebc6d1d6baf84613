import { type Prepared, projectWith } from '#testing';

function person(name: string, role: string, entry: object = {}) {
  return { name, shopkey: 'cafe', shopowner: role, shoplist: [{ shopkey: 'cafe', role, ...entry }] };
}

export const cafeWith = (documents: Prepared = {}, shop: object = {}) =>
  projectWith({
    'list/cafe': { uid: 'olive', members: ['olive', 'max', 'sam', 'kim', 'hal'], partlist: [{ partkey: 'bar', title: 'Bar' }], ...shop },
    'list/cafe/private/roles': { olive: 'owner', max: 'manager', sam: 'staff', kim: 'staff', hal: 'staff' },
    'user/olive': person('Olive', 'owner'),
    'user/max': person('Max', 'manager', { part: { partkey: 'removed', title: 'Removed' } }),
    'user/sam': person('Sam', 'staff'),
    'user/kim': { ...person('Kim', 'staff', { part: { partkey: 'bar' } }), wages: [{ shopkey: 'cafe', weekday: '30' }] },
    'user/hal': person('Hal', 'staff', { permission: { hideRoster: true } }),
    ...documents,
  });
