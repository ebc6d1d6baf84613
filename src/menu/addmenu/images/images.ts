import { deepCopy, type ImagePair, type Pictured } from '#records';
import { type FilePicker, takeFiles } from '#ui/editing';
import type { AddmenuPage } from '../addmenu.page';
import { featured, fieldsOf, galleryOf, type ImageFields, MOST_IMAGES, withOthersPictures } from './gallery';

export type ImagePicker = FilePicker & { click(): void };

export async function htmlupload(page: AddmenuPage, picker: ImagePicker) {
  const files = takeFiles(picker);
  if (!files.length) return;
  if (files.length > MOST_IMAGES) return page.presentToast('You can only upload a maximum of 5 files');

  page.loading = true;
  const { uploaded, failed } = await uploadEach(page, files);
  if (failed.length) page.presentToast(`Could not upload ${failed.join(', ')}`);
  if (uploaded.length) {
    const fields = fieldsOf([...uploaded.toReversed(), ...galleryOf(page.item)]);
    await keep(page, fields).catch(error => {
      // The files are there, so Save can still store them with the item.
      Object.assign(page.item, fields);
      page.tellFailure('The images are not saved yet.', error);
    });
  }
  page.loading = false;
}

export async function featureImgAction(page: AddmenuPage, picker: ImagePicker) {
  const { item } = page;
  if (page.loading || page.nowsaving) return;
  const action = await page.messages.sheet({
    header: 'Select an action',
    buttons: [
      { text: 'Add New Image', disabled: galleryOf(item).length >= MOST_IMAGES },
      ...(item.img || item.imgthumb ? [{ text: 'Remove Image', role: 'destructive' } as const] : []),
      'Cancel',
    ],
  });
  if (action === 'Add New Image') picker.click();
  if (action === 'Remove Image') await (item.imgthumblist?.length ? removeImage_list(page, 0) : remove(page, [featured(item)], featured()));
}

export async function imglistAction(page: AddmenuPage, position: number) {
  const action = await page.messages.sheet({
    header: 'Select an action',
    buttons: [{ text: 'Make Feature Image', disabled: position === 0 }, { text: 'Remove Image', role: 'destructive' }, 'Cancel'],
  });
  if (action === 'Remove Image') await removeImage_list(page, position);
  const question = { header: 'Feature Image', message: 'Do you want to make this image as feature image?', ok: 'Confirm' };
  if (action === 'Make Feature Image' && (await page.messages.confirm(question))) makeFeaturedImage(page, position);
}

/** Stored by the next save. */
export function makeFeaturedImage(page: AddmenuPage, position: number) {
  const gallery = galleryOf(page.item);
  if (gallery[position].imgthumb.url === page.item.imgthumb?.url) return page.presentToast('This image already set as featured image');
  Object.assign(page.item, fieldsOf([gallery[position], ...gallery.toSpliced(position, 1)]));
}

/** Without a position, all but the featured image. */
export async function removeImage_list(page: AddmenuPage, position?: number) {
  const all = position === undefined;
  const agreed = await page.messages.confirm({
    header: all ? 'Remove all images' : 'Remove an image',
    subHeader: all ? 'without feature image' : undefined,
    message: `This menu will be saved after deleting image${all ? 's' : ''} immediately.`,
    ok: 'Remove',
  });
  if (!agreed) return;
  const gallery = galleryOf(page.item);
  // The featured image is written too: it may have been chosen since the last save, and the stored one be among those that go.
  if (all) await remove(page, gallery.slice(1), { ...featured(page.item), imglist: null, imgthumblist: null });
  else await remove(page, gallery.slice(position, position + 1), fieldsOf(gallery.toSpliced(position, 1)));
}

async function uploadEach({ imgupload, shopkey }: AddmenuPage, files: File[]) {
  const uploaded: ImagePair[] = [];
  const failed: string[] = [];
  for (const file of files) {
    try {
      await imgupload.readfile(file);
      const [img, imgthumb] = await imgupload.imgupload(file, 'menu', shopkey);
      uploaded.push({ img, imgthumb });
    } catch (error) {
      console.warn('An image was not uploaded.', error);
      failed.push(file.name);
    }
  }
  return { uploaded, failed };
}

/** The document first, then the files: customers must never be sent to a picture that is gone. */
async function remove(page: AddmenuPage, pictures: Pictured[], remaining: ImageFields) {
  page.nowsaving = true;
  try {
    await keep(page, remaining);
  } catch (error) {
    return page.tellFailure('The image was not removed.', error);
  } finally {
    page.nowsaving = false;
  }
  await Promise.all(pictures.map(picture => page.deleteImages(picture)));
}

/** A stored item's images are written at once, and stay when the editor is closed without saving. */
async function keep(page: AddmenuPage, fields: ImageFields) {
  if (page.menukey) {
    const stored = await page.db.current(page.itemPath).catch(() => undefined);
    if (stored) fields = withOthersPictures(fields, page.snapshot, stored);
    await page.db.update(page.itemPath, fields);
    Object.assign(page.snapshot, deepCopy(fields));
    page.menuChanged = true;
  }
  Object.assign(page.item, fields);
}
