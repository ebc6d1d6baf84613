import { ImageUploadService } from '#app/image-upload';
import { arrayRemove, arrayUnion } from '#platform';
import { shopPath } from '#records';
import { tellFailure, tellIfQueued } from '#ui';
import { type FilePicker, takeFiles } from '#ui/editing';
import type { RegisterPage } from '../../register.page';

const MOST_FILES = 5;

export async function htmlupload(page: RegisterPage, picker: FilePicker) {
  // The page may show another shop by the time the files are up.
  const { copy, messages } = page;
  const files = takeFiles(picker);
  if (files.length > MOST_FILES) return page.presentToast(`You can only upload a maximum of ${MOST_FILES} files`);
  const imgupload = page.injector.get(ImageUploadService);
  page.bannerLoading = true;
  const banners = await imgupload.uploadInTurn(files, 'shopstuff', copy.shopkey, messages);
  if (banners.length && !(await copy.save({ 'clienttablet_options.banner': arrayUnion(...banners) })))
    for (const { img, imgthumb } of banners) imgupload.delete(img.path, imgthumb.path);
  page.bannerLoading = false;
}

/** One banner, or all. The files go only when the server has the list without them. */
export async function removeBanners(page: RegisterPage, at?: number) {
  const { db, messages } = page;
  const shown = page.shopoptions.clienttablet_options.banner ?? [];
  const going = at === undefined ? shown : [shown[at]];
  const question = { header: 'Are you sure?', message: 'Image will be deleted immediately.' };
  if (!(await page.ask(() => messages.alert({ ...question, buttons: [{ text: 'Remove', role: 'destructive' }, 'Cancel'] })))) return;
  const imgupload = page.injector.get(ImageUploadService);
  page.bannerLoading = true;
  try {
    const outcome = await db.update(shopPath(page.shopkey), {
      'clienttablet_options.banner': at === undefined ? null : arrayRemove(...going),
    });
    tellIfQueued(messages, outcome);
    if (outcome === 'stored') await Promise.all(going.map(banner => imgupload.deleteImages(banner, messages)));
  } catch (error) {
    tellFailure(messages, 'The image was not removed.', error);
  }
  page.bannerLoading = false;
}
