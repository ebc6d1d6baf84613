import { inject } from '@angular/core';
import { ImageUploadService } from '#app/image-upload';
import type { Held } from '#platform';
import type { ImageRef, Shop } from '#records';
import { askOnce, Messages, tellFailure } from '#ui';
import { type FilePicker, takeFiles } from '#ui/editing';
import type { EditedShop } from './edited-shop';

export class ShopImage {
  private readonly imgupload = inject(ImageUploadService);
  private readonly messages = inject(Messages);

  img?: ImageRef;
  imgthumb?: ImageRef;
  imgUploading = false;
  /** No document shows the image, so its files go with the page. */
  imageIsUnsaved = false;

  constructor(
    private readonly shop: EditedShop,
    private readonly held: Held,
  ) {}

  show({ img, imgthumb }: Shop) {
    this.img = img ?? undefined;
    this.imgthumb = imgthumb ?? undefined;
  }

  async htmlupload(picker: FilePicker) {
    const [file] = takeFiles(picker);
    if (!file || this.imgUploading) return;
    this.imgUploading = true;
    try {
      [this.img, this.imgthumb] = await this.imgupload.imgupload(file, 'shop', this.shop.shopkey);
      this.imageIsUnsaved = true;
    } catch (error) {
      tellFailure(this.messages, 'The image was not uploaded.', error);
    }
    this.imgUploading = false;
  }

  /** The files go only when the server has the shop without them. */
  async removeImage() {
    const { shop, messages, img, imgthumb } = this;
    const { stored } = shop;
    const question = { header: 'Remove Image', message: 'Image will be removed without saving', ok: 'Confirm' };
    if (!(await askOnce(this.held, 'question', () => messages.confirm(question)))) return;
    const none = { img: null, imgthumb: null };
    try {
      const outcome = stored && !this.imageIsUnsaved ? await shop.update(none) : 'stored';
      if (outcome === 'stored') void this.imgupload.deleteImages({ img, imgthumb }, shop.shopkey, messages);
      shop.stored = stored && { ...stored, ...none };
      this.img = this.imgthumb = undefined;
    } catch (error) {
      tellFailure(messages, 'The image was not removed.', error);
    }
  }

  dropUnsaved() {
    if (this.imageIsUnsaved) this.imgupload.delete(this.img?.path, this.imgthumb?.path);
  }
}
