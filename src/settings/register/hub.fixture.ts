/*
 * Builds the hub for tests in three layers: `openHub` prepares a project with one shop and two
 * users, `hubOn` adds a device, and `hubPage` makes the page and, on request, its sections.
 */
import type { Type } from '@angular/core';
import type { Shop, UserProfile } from '#records';
import { type DeviceOptions, deviceOn, type Prepared, projectWith, type TestDevice, type TestProject, user } from '#testing';
import { HubView } from './frame/hub-view';
import { Questions } from './questions';
import { RegisterPage } from './register.page';
import { Layout } from './sections/layout';
import type { HubSection } from './sections/section';
import { Settings } from './settings';

/** The hub, and its sections as it shows them. */
export function hubPage(device: TestDevice) {
  const page = device.make(RegisterPage, {}, [HubView, Questions, Settings, Layout]);
  // Called by hand, before the page's questions and settings are passed on to the sections.
  page.ngOnInit();
  // Sections get the page's own instances, so what a test does in a section shows in the page.
  const provided = [HubView, { provide: Questions, useValue: page.questions }, { provide: Settings, useValue: page.settings }];
  const made = new Map<Type<HubSection>, HubSection>();
  const section = <Section extends HubSection>(type: Type<Section>) => {
    // Each type is made once, so asking again returns the same section with its state.
    // `page.layout` is read at that moment, not when the page is made.
    if (!made.has(type)) made.set(type, device.make(type, {}, [...provided, { provide: Layout, useValue: page.layout }]));
    return made.get(type) as Section;
  };
  return { page, section };
}

/** The hub on a device of "sam", unless told. */
export async function hubOn(project: TestProject, options: DeviceOptions = {}) {
  // The options come last, so a test can replace "sam" or the session.
  const device = await deviceOn(project, { uid: 'sam', session: true, ...options });
  return { ...hubPage(device), device, person: device.person };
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
  // Reads the record anew at each call, so it shows what has been written so far.
  const stored = async () => (await project.db.get('list/cafe1')) as Shop;
  // Counts only writes by sam that name the shop's own path; writes by kim or to other records are
  // left out.
  const shopWrites = () => project.writes.filter(({ uid, paths }) => uid === 'sam' && paths.includes('list/cafe1'));
  return { project, stored, shopWrites, ...(await hubOn(project)) };
}
