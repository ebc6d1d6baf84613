import { shopPath } from '#records';
import { askOnce, tellFailure } from '#ui';
import { type FilePicker, takeFiles } from '#ui/editing';
import type { AddshopPage } from './addshop.page';

export async function htmlupload(page: AddshopPage, picker: FilePicker) {
  const [file] = takeFiles(picker);
  if (!file || page.imgUploading) return;
  page.imgUploading = true;
  try {
    [page.img, page.imgthumb] = await page.imgupload.imgupload(file, 'shop', page.shopkey);
    page.imageIsUnsaved = true;
  } catch (error) {
    tellFailure(page.messages, 'The image was not uploaded.', error);
  }
  page.imgUploading = false;
}

/** The files go only when the server has the shop without them. */
export async function removeImage(page: AddshopPage) {
  const { messages, stored, img, imgthumb } = page;
  const question = { header: 'Remove Image', message: 'Image will be removed without saving', ok: 'Confirm' };
  if (!(await askOnce(page.held, 'question', () => messages.confirm(question)))) return;
  const none = { img: null, imgthumb: null };
  try {
    const outcome = stored && !page.imageIsUnsaved ? await page.db.update(shopPath(page.shopkey), none) : 'stored';
    if (outcome === 'stored') void page.imgupload.deleteImages({ img, imgthumb }, page.shopkey, messages);
    page.stored = stored && { ...stored, ...none };
    page.img = page.imgthumb = undefined;
  } catch (error) {
    tellFailure(messages, 'The image was not removed.', error);
  }
}
