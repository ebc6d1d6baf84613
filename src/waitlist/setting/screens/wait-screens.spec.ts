/*
 * Tests the banner setup and the TV list with the page and the component on simulated devices that
 * share one project. `openSetup` gives both the same draft, so an order dragged in the component
 * is what the page's `onDone` stores.
 */
import { expect, it } from 'vitest';
import type { Shop } from '#records';
import { waitSettings } from '#records/waitlist';
import { deviceOn, picked, pretendedPictures, type TestProject } from '#testing';
import { dinerWith } from '../../diner.fixture';
import { QueueSettingPage } from '../setting.page';
import { WaitScreensComponent } from './wait-screens.component';

async function openSetup(project: TestProject) {
  const device = await deviceOn(project, { uid: 'host', session: true, providers: [pretendedPictures()] });
  const page = device.make(QueueSettingPage);
  page.ngOnInit();
  page.isFirst = true;
  const screens = device.make(WaitScreensComponent, { shopkey: 'diner', draft: page.bannerDraft });
  screens.ngOnInit();
  return { page, screens, upload: (name: string) => screens.onUploadChange(picked(name)) };
}

it('keeps two banners from two devices in all three lists and the setup open, and saves their new order', async () => {
  const project = await dinerWith();
  const stored = async () => (await project.db.get<Shop>('list/diner'))!;
  const [one, other] = await Promise.all([openSetup(project), openSetup(project)]);
  // Both uploads start together, so an upload that overwrote the other's list would leave one
  // banner and the poll below would fail.
  await Promise.all([one.upload('a.png'), other.upload('b.jpg')]);
  await expect.poll(() => one.screens.waitScreenBanner).toHaveLength(2);
  // A copy, because the drag below rearranges the component's own array, and the expected order is
  // worked out from the one before it.
  const banners = [...one.screens.waitScreenBanner];
  const copies = { bannerpath: banners.map(({ path }) => path), bannerurls: banners.map(({ url }) => url) };
  expect([one.page.isFirst, (await stored()).waitconfig]).toMatchObject([true, copies]);

  one.screens.doBannerReorder({ detail: { from: 0, to: 1, complete: () => undefined } });
  await one.page.onDone(waitSettings());
  // Just the images under `configure` are reversed. The copies keep the upload order, since
  // `fieldsFor` writes them for a shop without a `waitconfig` and this one has it by now.
  expect(await stored()).toMatchObject({ configure: { screen: { wait: { images: banners.toReversed() } } }, waitconfig: copies });
});

it('can call without SMS once a TV shows the waitlist', async () => {
  const project = await dinerWith({ useSMSalert: false }, {}, { 'androidtv/x': { uuid: 'u', shopkey: 'diner', display_mode: 'Pickup' } });
  const { page } = await openSetup(project);
  await expect.poll(() => page.connectTvList).toHaveLength(1);
  expect(page.canCall).toBe(false);
  await project.db.update('androidtv/x', { display_mode: 'waitlist' });
  await expect.poll(() => page.canCall).toBe(true);
});
