import { deleteField } from '#platform';
import { shopPath } from '#records';
import { tellFailure, tellIfQueued } from '#ui';
import type { CviewPage } from './cview.page';

async function whileBusy(page: CviewPage, failure: string, work: () => Promise<void>) {
  if (page.uploading) return;
  page.uploading = true;
  try {
    await work();
  } catch (error) {
    tellFailure(page.messages, failure, error);
  } finally {
    page.uploading = false;
  }
}

export const uploadBackground = (page: CviewPage, file: File) =>
  whileBusy(page, 'The background was not changed.', async () => {
    const { db, imgupload, shopkey } = page;
    const [secondScreenBg, smallCopy] = await imgupload.imgupload(file, 'shopStuff', shopkey);
    imgupload.delete(smallCopy.path);
    try {
      await db.update(shopPath(shopkey), { secondScreenBg });
    } catch (error) {
      imgupload.delete(secondScreenBg.path);
      throw error;
    }
  });

/** The shop lets go of the picture first, so that it never names a file that is gone. */
export const removeBackground = (page: CviewPage) =>
  whileBusy(page, 'The background was not removed.', async () => {
    const path = page.shopdata?.secondScreenBg?.path;
    if (!path) return;
    const outcome = await page.db.update(shopPath(page.shopkey), { secondScreenBg: deleteField() });
    tellIfQueued(page.messages, outcome);
    if (outcome === 'stored') page.imgupload.delete(path);
  });
