/*
 * Checks who a post is meant for, and then a developer's whole round on the page: edit, pin and
 * delete. The table calls `isMeantFor` directly, while the second test drives `NewsPage` on a test
 * device and compares the list with the database.
 */
import { expect, it } from 'vitest';
import type { NewsPost } from '#records';
import { deviceOn, projectWith, stamp, user } from '#testing';
import { isMeantFor } from './audience';
import { NewsPage } from './news.page';

it.each<[NewsPost['posttarget'], Parameters<typeof isMeantFor>[1], boolean]>([
  [{ personal: true }, null, true],
  [{ business: true }, null, false],
  [{ business: true }, { accounttype: 'Business', shopkey: 'cafe1' }, true],
  [{ business: true }, { accounttype: 'Business' }, false],
  [{ personal: true }, { accounttype: 'Business', shopkey: 'cafe1' }, false],
  [{ driver: true }, { driver: true }, true],
  [{ shopkey: 'bar, cafe1' }, { shopkey: 'cafe1' }, true],
  [undefined, { accounttype: 'Personal' }, false],
  [undefined, { admin: true }, true],
])('a post for %j is meant for %j: %s', (posttarget, reader, meant) => expect(isMeantFor({ posttarget }, reader)).toBe(meant));

it('lets a developer edit, pin and delete, and lists each post once', async () => {
  const post = { subtitle: 'Sub', title: 'Title', content: 'One\nTwo' };
  const project = await projectWith({
    'user/ada': user({ admin: true, developer: true }),
    'news/old': { ...post, status: 4, postdate: stamp(1000) },
    'news/new': { ...post, postdate: stamp(2000) },
  });
  const device = await deviceOn(project, { uid: 'ada', session: true });
  const page = device.make(NewsPage);
  // Polls because `write` does not wait for the reading that it starts.
  const listed = () => expect.poll(() => !page.loading && page.newslist.map(({ id }) => id));
  await page.getnews();
  // Newest first, so index 1 is 'old'. The edit renews its date, and it moves ahead of 'new'.
  page.edit(page.newslist[1]);
  await page.post(page.nowEditingKey);
  // Two writes at once start two readings; neither may add the posts a second time.
  await Promise.all([page.flagnews('on', 'new'), page.flagnews('on', 'new')]);
  await listed().toEqual(['old', 'new']);
  // The content went through `<br>` and back, and must still hold its plain line break.
  expect(await project.db.get('news/old')).toMatchObject({ ...post, status: null, ytlink: null });

  await Promise.all([page.deleteNews('new'), device.person.tap('Cancel')]);
  await Promise.all([page.deleteNews('old'), device.person.tap('Confirm')]);
  await listed().toEqual(['new']);
});
