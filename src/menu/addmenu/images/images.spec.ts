import { expect, it } from 'vitest';
import type { ImageRef } from '#records';
import { pictureFile } from '#testing';
import { openEditor } from '../editor.fixture';
import { fieldsOf, withOthersPictures } from './gallery';

const picker = (...names: string[]) => ({ files: names.map(pictureFile), value: '', click() {} });
const nameOf = (image?: ImageRef | null) => image?.path?.replace(/^\/menu\/\d+/, '');

async function editorWithPictures(...names: string[]) {
  const editor = await openEditor({ latte: {} });
  await editor.page.images.htmlupload(picker(...names));
  const { imglist, imgthumblist } = editor.page.editing.item;
  const uploaded = [...(imglist ?? []), ...(imgthumblist ?? [])];
  const fileOf = (image: ImageRef) => editor.project.cloud.files.get(editor.project.id, image.path?.slice(1) ?? '');
  return { ...editor, filesLeft: () => uploaded.filter(fileOf).map(nameOf) };
}

it('stores uploads at once, the last as the featured one, under addresses that every device can use', async () => {
  const { page, person, project, stored } = await editorWithPictures('a.jpg', 'broken.jpg', 'b.png');
  page.editing.goback();
  for (const item of [stored(), page.editing.item]) {
    expect(item?.imglist?.map(nameOf)).toEqual(['b.png', 'a.jpg']);
    expect([item?.img, item?.imgthumb].map(nameOf)).toEqual(['b.png', 'tb_b.png']);
  }
  expect(person.toasts).toEqual(['Could not upload broken.jpg']);
  // An opener that handed in a copy would go on showing the old pictures.
  expect(person.closings).toEqual([{ data: { reload: true } }]);
  const thumbnail = await fetch(project.cloud.origin + stored()?.imgthumb?.url);
  expect([await thumbnail.text(), thumbnail.headers.get('content-type')]).toEqual(['b.png 180x135', 'image/png']);
});

it('leaves a picture without a list alone when nothing was uploaded, and keeps it beside a new one', async () => {
  const { page, person, stored } = await openEditor({ latte: { img: { url: '/old' } } });
  await page.images.htmlupload(picker('a', 'b', 'c', 'd', 'e', 'f'));
  await page.images.htmlupload(picker('broken.jpg'));
  expect(person.toasts[0]).toBe('You can only upload a maximum of 5 files');
  expect([stored()?.img, page.editing.item.img, page.images.loading]).toEqual([{ url: '/old' }, { url: '/old' }, false]);
  await page.images.htmlupload(picker('new.jpg'));
  expect([nameOf(stored()?.img), stored()?.imglist?.at(-1)]).toEqual(['new.jpg', { url: '/old' }]);
});

it('deletes files only once the item no longer shows them', async () => {
  const { page, person, project, stored, filesLeft } = await editorWithPictures('a', 'b');
  const allow = project.refuse('write', 'list/cafe1/menu');
  await Promise.all([page.images.removeImage_list(0), person.tap('Remove')]);
  expect([filesLeft().length, nameOf(page.editing.item.img), page.saving.saveableCheck()]).toEqual([4, 'b', true]);

  allow();
  await Promise.all([page.images.removeImage_list(0), person.tap('Remove')]);
  expect([nameOf(stored()?.img), filesLeft()]).toEqual(['a', ['a', 'tb_a']]);
});

it('stores a newly featured picture when all the others are removed', async () => {
  const { page, person, stored, filesLeft } = await editorWithPictures('a', 'b', 'c');
  page.images.makeFeaturedImage(2);
  await Promise.all([page.images.removeImage_list(), person.tap('Remove')]);
  expect([nameOf(stored()?.img), stored()?.imglist, filesLeft()]).toEqual(['a', null, ['a', 'tb_a']]);
});

it('brings back no picture that another device has deleted, and keeps one that it has added', () => {
  const gallery = (...urls: string[]) => fieldsOf(urls.map(url => ({ img: { url }, imgthumb: { url } })));
  expect(withOthersPictures(gallery('mine', 'a', 'b'), gallery('a', 'b'), gallery('theirs', 'b'))).toEqual(gallery('mine', 'b', 'theirs'));
});
