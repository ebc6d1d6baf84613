import type { Pictured } from '#records';
import { type FilePicker, takeFiles } from '#ui/editing';
import type { CategoryorderComponent } from './categoryorder.component';
import { reportFailure } from './failure';
import { currentShop, storeCategories, storeGroups } from './storing';

// The pictures of groups and alerts are stored at once. No document ever points at a file that is gone.

type Kind = 'group' | 'alert';

const kinds = {
  group: { store: storeGroups, none: { img: null, imgthumb: null } },
  alert: { store: storeCategories, none: { img: undefined, imgthumb: undefined } },
};

export async function addPicture(manager: CategoryorderComponent, kind: Kind, owner: Pictured, picker: FilePicker) {
  const [file] = takeFiles(picker);
  if (!file) return;
  await whileUploading(manager, kind, 'The image was not saved.', async () => {
    await manager.imgupload.readfile(file);
    const [img, imgthumb] = await manager.imgupload.imgupload(file, 'shopstuff', manager.key);
    await storePicture(manager, kind, owner, { img, imgthumb }).catch(error => {
      manager.imgupload.delete(img.path, imgthumb.path);
      throw error;
    });
  });
}

export async function removePicture(manager: CategoryorderComponent, kind: Kind, owner: Pictured, message: string) {
  if (!(await manager.messages.confirm({ header: 'Are you sure?', message, ok: 'Remove' }))) return;
  const { img, imgthumb } = owner;
  await whileUploading(manager, kind, 'The image was not removed.', async () => {
    await storePicture(manager, kind, owner, kinds[kind].none);
    void manager.deleteImages(img?.path, imgthumb?.path);
  });
}

async function whileUploading(manager: CategoryorderComponent, kind: Kind, failure: string, work: () => Promise<void>) {
  if (manager.busy) return void manager.presentToast('Another image is still being saved. Please try again in a moment.');
  manager.uploading = kind;
  try {
    await work();
  } catch (error) {
    reportFailure(manager, failure, error);
  } finally {
    manager.uploading = undefined;
  }
}

async function storePicture(manager: CategoryorderComponent, kind: Kind, owner: Pictured, picture: Pictured) {
  const shop = await currentShop(manager);
  const { img, imgthumb } = owner;
  Object.assign(owner, picture);
  try {
    await kinds[kind].store(manager, shop);
  } catch (error) {
    Object.assign(owner, { img, imgthumb });
    throw error;
  }
}
