/*
 * Adds and removes the banner images listed in clienttablet_options. The two directions run in
 * opposite order: an upload stores the files before the list names them, and a removal changes the
 * list before the files are deleted. Both set bannerLoading while they work.
 */
import { inject } from '@angular/core';
import { ImageUploadService } from '#app/image-upload';
import { arrayRemove, arrayUnion } from '#platform';
import { shopPath } from '#records';
import { tellFailure, tellIfQueued } from '#ui';
import { type FilePicker, takeFiles } from '#ui/editing';
import { HubPart } from '../../hub-part';

const MOST_FILES = 5;

/** The slides that a tablet shows while nobody uses it. */
export class Banners extends HubPart {
  private readonly imgupload = inject(ImageUploadService);
  bannerLoading = false;

  async htmlupload(picker: FilePicker) {
    // The page may show another shop by the time the files are up.
    const { copy } = this.settings;
    const files = takeFiles(picker);
    // The limit is for one pick and does not count banners already stored: 5 files pass, 6 are
    // refused before anything is uploaded.
    if (files.length > MOST_FILES) return this.questions.presentToast(`You can only upload a maximum of ${MOST_FILES} files`);
    this.bannerLoading = true;
    const banners = await this.imgupload.uploadInTurn(files, 'shopstuff', copy.shopkey, this.questions.messages);
    // If the save does not succeed, no list entry would point to the new files, so each image and
    // its thumbnail are deleted again.
    if (banners.length && !(await copy.save({ 'clienttablet_options.banner': arrayUnion(...banners) })))
      for (const { img, imgthumb } of banners) this.imgupload.delete(img.path, imgthumb.path);
    this.bannerLoading = false;
  }

  /** One banner, or all. The files go only when the server has the list without them. */
  async removeImage_list(at?: number) {
    const { messages } = this.questions;
    const shown = this.settings.shopoptions.clienttablet_options.banner ?? [];
    // The test is for undefined because 0 is a valid position; a plain truth test would take the
    // first banner for "all".
    const going = at === undefined ? shown : [shown[at]];
    const question = { header: 'Are you sure?', message: 'Image will be deleted immediately.' };
    const buttons = [{ text: 'Remove', role: 'destructive' }, 'Cancel'] as const;
    if (!(await this.questions.ask(() => messages.alert({ ...question, buttons })))) return;
    this.bannerLoading = true;
    try {
      const outcome = await this.db.update(shopPath(this.settings.shopkey), {
        'clienttablet_options.banner': at === undefined ? null : arrayRemove(...going),
      });
      tellIfQueued(messages, outcome);
      if (outcome === 'stored')
        await Promise.all(going.map(banner => this.imgupload.deleteImages(banner, this.settings.shopkey, messages)));
    } catch (error) {
      // The error ends here, so the line that resets bannerLoading is reached after a failure too.
      tellFailure(messages, 'The image was not removed.', error);
    }
    this.bannerLoading = false;
  }
}
