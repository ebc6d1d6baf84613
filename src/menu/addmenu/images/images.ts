import { inject } from '@angular/core';
import { ImageUploadService } from '#app/image-upload';
import { deepCopy, type ImagePair, type Pictured } from '#records';
import { tellFailure } from '#ui';
import { type FilePicker, takeFiles } from '#ui/editing';
import { EditorPart } from '../section';
import { featured, fieldsOf, galleryOf, type ImageFields, MOST_IMAGES, withOthersPictures } from './gallery';

type ImagePicker = FilePicker & { click(): void };

/** The item's pictures. Those of a stored item are written at once, and stay when the editor is closed without saving. */
export class Images extends EditorPart {
  private readonly imgupload = inject(ImageUploadService);

  /** Images are being uploaded. */
  loading = false;

  async htmlupload(picker: ImagePicker) {
    const files = takeFiles(picker);
    if (files.length > MOST_IMAGES) this.messages.toast('You can only upload a maximum of 5 files');
    if (!files.length || files.length > MOST_IMAGES) return;

    this.loading = true;
    const { uploaded, failed } = await this.uploadEach(files);
    if (failed.length) this.messages.toast(`Could not upload ${failed.join(', ')}`);
    if (uploaded.length) {
      const fields = fieldsOf([...uploaded.toReversed(), ...galleryOf(this.editing.item)]);
      await this.keep(fields).catch(error => {
        // The files are there, so Save can still store them with the item.
        Object.assign(this.editing.item, fields);
        tellFailure(this.messages, 'The images are not saved yet.', error);
      });
    }
    this.loading = false;
  }

  async featureImgAction(picker: ImagePicker) {
    const { item, nowsaving } = this.editing;
    if (this.loading || nowsaving) return;
    const action = await this.messages.sheet({
      header: 'Select an action',
      buttons: [
        { text: 'Add New Image', disabled: galleryOf(item).length >= MOST_IMAGES },
        ...(item.img || item.imgthumb ? [{ text: 'Remove Image', role: 'destructive' } as const] : []),
        'Cancel',
      ],
    });
    if (action === 'Add New Image') picker.click();
    if (action === 'Remove Image') await (item.imgthumblist?.length ? this.removeImage_list(0) : this.remove([featured(item)], featured()));
  }

  async imglistAction(position: number) {
    const action = await this.messages.sheet({
      header: 'Select an action',
      buttons: [{ text: 'Make Feature Image', disabled: position === 0 }, { text: 'Remove Image', role: 'destructive' }, 'Cancel'],
    });
    if (action === 'Remove Image') await this.removeImage_list(position);
    const question = { header: 'Feature Image', message: 'Do you want to make this image as feature image?', ok: 'Confirm' };
    if (action === 'Make Feature Image' && (await this.messages.confirm(question))) this.makeFeaturedImage(position);
  }

  /** Stored by the next save. */
  makeFeaturedImage(position: number) {
    const { item } = this.editing;
    const gallery = galleryOf(item);
    if (gallery[position].imgthumb.url === item.imgthumb?.url) this.messages.toast('This image already set as featured image');
    else Object.assign(item, fieldsOf([gallery[position], ...gallery.toSpliced(position, 1)]));
  }

  /** Without a position, all but the featured image. */
  async removeImage_list(position?: number) {
    const all = position === undefined;
    const agreed = await this.messages.confirm({
      header: all ? 'Remove all images' : 'Remove an image',
      subHeader: all ? 'without feature image' : undefined,
      message: `This menu will be saved after deleting image${all ? 's' : ''} immediately.`,
      ok: 'Remove',
    });
    if (!agreed) return;
    const { item } = this.editing;
    const gallery = galleryOf(item);
    // The featured image is written too: it may have been chosen since the last save, and the stored one be among those that go.
    if (all) await this.remove(gallery.slice(1), { ...featured(item), imglist: null, imgthumblist: null });
    else await this.remove(gallery.slice(position, position + 1), fieldsOf(gallery.toSpliced(position, 1)));
  }

  private async uploadEach(files: File[]) {
    const uploaded: ImagePair[] = [];
    const failed: string[] = [];
    for (const file of files) {
      try {
        await this.imgupload.readfile(file);
        const [img, imgthumb] = await this.imgupload.imgupload(file, 'menu', this.editing.shop.shopkey);
        uploaded.push({ img, imgthumb });
      } catch (error) {
        console.warn('An image was not uploaded.', error);
        failed.push(file.name);
      }
    }
    return { uploaded, failed };
  }

  /** The document first, then the files: customers must never be sent to a picture that is gone. */
  private async remove(pictures: Pictured[], remaining: ImageFields) {
    const isKept = await this.editing.write('The image was not removed.', () => this.keep(remaining));
    if (isKept) await Promise.all(pictures.map(picture => this.imgupload.deleteImages(picture, this.editing.shop.shopkey, this.messages)));
  }

  private async keep(fields: ImageFields) {
    const { editing } = this;
    if (editing.menukey) {
      const stored = await this.db.current(editing.itemPath).catch(() => undefined);
      if (stored) fields = withOthersPictures(fields, editing.snapshot, stored);
      await this.db.update(editing.itemPath, fields);
      Object.assign(editing.snapshot, deepCopy(fields));
      editing.menuChanged = true;
    }
    Object.assign(editing.item, fields);
  }
}
