import { inject, Injectable } from '@angular/core';
import { FileStore, PictureDecoder } from '#platform/files';
import type { ImagePair, ImageRef, Pictured } from '#records';
import { type Messages, tellFailure } from '#ui';
import { GlobalVarService } from '../global-var.service';
import { contentTypeOf, createThumbnailSmall, mainRendition, storagePaths } from './renditions';

const FIFTEEN_DAYS = 'public,max-age=1296000';

/** Stores a picked picture twice: fit for a screen, and as a thumbnail. */
@Injectable({ providedIn: 'root' })
export class ImageUploadService {
  private readonly gv = inject(GlobalVarService);
  private readonly files = inject(FileStore);
  private readonly decoder = inject(PictureDecoder);
  /** Kept by file, so that two uploads at the same time cannot swap their pictures. */
  private readonly inHand = new WeakMap<File, string>();

  async readfile(file: File): Promise<true> {
    this.inHand.set(file, await this.decoder.read(file));
    return true;
  }

  /** Fails unless both renditions were stored. The members of `shopkey` may remove them later. */
  async imgupload(file: File, folder: string, shopkey = this.gv.user?.shopkey): Promise<[img: ImageRef, imgthumb: ImageRef]> {
    const dataAddress = this.inHand.get(file) ?? (await this.decoder.read(file));
    this.inHand.delete(file);
    const picture = await this.decoder.decode(dataAddress);
    const contentType = contentTypeOf(file.name);
    const texts = [mainRendition(picture, contentType, file.size), createThumbnailSmall(picture, contentType)];
    const paths = storagePaths(folder, file.name, Date.now());

    const uploads = paths.map(async (path, at) => ({
      path,
      url: await this.files.put(path, texts[at], { contentType, cacheControl: FIFTEEN_DAYS, shopkey }),
    }));
    try {
      return await Promise.all([uploads[0], uploads[1]]);
    } catch (error) {
      void Promise.allSettled(uploads.map(async upload => this.files.delete((await upload).path)));
      throw error;
    }
  }

  /** One after the other, so that they keep their order. A picture that fails is told and left out. */
  async uploadInTurn(files: File[], folder: string, shopkey: string, messages: Messages): Promise<ImagePair[]> {
    const uploaded: ImagePair[] = [];
    for (const file of files) {
      try {
        const [img, imgthumb] = await this.imgupload(file, folder, shopkey);
        uploaded.push({ img, imgthumb });
      } catch (error) {
        tellFailure(messages, `"${file.name}" was not uploaded.`, error);
      }
    }
    return uploaded;
  }

  /** Nobody waits for it, and nobody is told. */
  delete(path: string | null | undefined, thumbnailPath?: string | null): void {
    if (!path) return;
    this.files.delete(path).catch(() => console.warn('Error deleting stored file', path));
    if (thumbnailPath) this.files.delete(thumbnailPath).catch(() => undefined);
  }

  /** Deletes the files of a shop's picture that no document shows any more, with a toast for each. Never fails. */
  async deleteImages({ img, imgthumb }: Pictured, shopkey: string | undefined, messages: Messages): Promise<void> {
    if (!img?.path || !shopkey) return;
    const remove = (path: string, done: string) =>
      this.files.deleteOwnedBy({ shopkey }, path).then(
        () => messages.toast(done),
        () => console.warn('Error deleting stored file', path),
      );
    await remove(img.path, 'The image file has been removed.');
    if (imgthumb?.path) await remove(imgthumb.path, 'The image thumbnail file has been removed.');
  }
}
