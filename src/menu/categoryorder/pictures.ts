/*
 * Puts a picture on the selected group or on an alert, or takes it off, and writes that change
 * without waiting for the Save. Both directions hold `storing.uploading` as a lock, change the
 * owner in place and then write the groups or the categories, putting the old picture back if the
 * write fails. New files are uploaded before the write and removed ones deleted after it, so the
 * order of these steps matters.
 */
import { inject } from '@angular/core';
import { ImageUploadService } from '#app/image-upload';
import type { CategoryAlert, Pictured } from '#records';
import { type FilePicker, takeFiles } from '#ui/editing';
import type { Categories } from './categories';
import type { Grouping } from './groups/grouping';
import { managerMessages, reportFailure } from './messages';
import type { Opening } from './opening';
import type { Storing } from './storing';

type Kind = 'group' | 'alert';

/** The pictures of groups and alerts. They are stored at once, and no document ever points at a file that is gone. */
export class Pictures {
  private readonly imgupload = inject(ImageUploadService);
  private readonly messages = managerMessages();

  constructor(
    private readonly categories: Categories,
    private readonly grouping: Grouping,
    private readonly opening: Opening,
    readonly storing: Storing,
  ) {}

  async htmlupload_groupimg(picker: FilePicker) {
    if (this.grouping.selectedGroup) await this.add('group', this.grouping.selectedGroup, picker);
  }

  async removeGroupImage() {
    const group = this.grouping.selectedGroup;
    if (group) await this.remove('group', group, 'Image will be deleted immediately without saving.');
  }

  htmlupload = (picker: FilePicker, alert: CategoryAlert) => this.add('alert', alert, picker);
  removeAlertImage = (alert: CategoryAlert) => this.remove('alert', alert, 'Image will be deleted immediately and save category');

  private async add(kind: Kind, owner: Pictured, picker: FilePicker) {
    const [file] = takeFiles(picker);
    if (!file) return;
    await this.whileUploading(kind, 'The image was not saved.', async () => {
      await this.imgupload.readfile(file);
      const [img, imgthumb] = await this.imgupload.imgupload(file, 'shopstuff', this.categories.key);
      // The files are uploaded by now but the write that refers to them has failed, so they are
      // deleted again. Rethrowing lets `whileUploading` report the failure.
      await this.store(kind, owner, { img, imgthumb }).catch(error => {
        this.imgupload.delete(img.path, imgthumb.path);
        throw error;
      });
    });
  }

  private async remove(kind: Kind, owner: Pictured, message: string) {
    if (!(await this.messages.confirm({ header: 'Are you sure?', message, ok: 'Remove' }))) return;
    // Read before the write, because `store` overwrites both fields of the owner and the paths
    // would be lost.
    const { img, imgthumb } = owner;
    const none = kind === 'group' ? null : undefined;
    await this.whileUploading(kind, 'The image was not removed.', async () => {
      await this.store(kind, owner, { img: none, imgthumb: none });
      // Reached only when the write has succeeded. It is not awaited, so the lock is released
      // without waiting for the deletion.
      void this.deleteImages(img?.path, imgthumb?.path);
    });
  }

  private async whileUploading(kind: Kind, failure: string, work: () => Promise<void>) {
    const { storing } = this;
    // Nothing is awaited between this test and taking the lock, so two calls cannot both pass. A
    // running Save blocks pictures as well.
    if (storing.busy) return void this.messages.toast('Another image is still being saved. Please try again in a moment.');
    storing.uploading = kind;
    try {
      await work();
    } catch (error) {
      reportFailure(this.messages, failure, error);
    } finally {
      storing.uploading = undefined;
    }
  }

  private async store(kind: Kind, owner: Pictured, picture: Pictured) {
    const shop = await this.opening.currentShop();
    const { img, imgthumb } = owner;
    // The storing methods are handed only the shop and collect the rest from the manager's state,
    // so the owner must carry the picture before the write.
    Object.assign(owner, picture);
    try {
      await (kind === 'group' ? this.storing.storeGroups(shop) : this.storing.storeCategories(shop));
    } catch (error) {
      Object.assign(owner, { img, imgthumb });
      throw error;
    }
  }

  deleteImages(path?: string, thumbnailPath?: string) {
    return this.imgupload.deleteImages(
      { img: { path, url: '' }, imgthumb: { path: thumbnailPath, url: '' } },
      this.categories.key,
      this.messages,
    );
  }
}
