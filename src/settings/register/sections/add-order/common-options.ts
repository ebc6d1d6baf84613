/** The parts of a dish that guests may leave out. The shop lists them, and each menu item holds copies of its own. */
import { ImageUploadService } from '#app/image-upload';
import { arrayUnion, within } from '#platform';
import { type CommonOption, menuItemPath, menuPath, randomKey, shopPath } from '#records';
import { tellFailure } from '#ui';
import { type FilePicker, takeFiles } from '#ui/editing';
import type { RegisterPage } from '../../register.page';

const PATIENCE_MS = 10_000;

const howItPrints = (name: string) => `If text to print isn't entered, it will be printed\n"No ${name}" when it's selected`;

export async function askForNewOption(page: RegisterPage, picker: { click(): void }) {
  const answer = await page.ask(messages =>
    messages.form({
      header: 'Add New Common Option',
      message: howItPrints("'option name'"),
      backdropDismiss: false,
      fields: { name: { label: 'Name', placeholder: 'Name' }, printtext: { label: 'Print Text', placeholder: 'Text to print' } },
      buttons: ['Cancel', 'Save with image', 'Save'],
      // A browser opens its file chooser only during the tap.
      check: ({ name, printtext }, button) => {
        page.newCommonOption = { randomkey: randomKey(), name: name || 'Unnamed', printtext };
        if (button === 'Save with image') picker.click();
        return true;
      },
    }),
  );
  if (answer?.button === 'Save') await addNewOption(page);
}

/** Adds the option that was named last, with the picture chosen in `picker` if there is one. */
export async function addNewOption(page: RegisterPage, picker?: FilePicker) {
  const { newCommonOption: option, copy } = page;
  const [file] = picker ? takeFiles(picker) : [];
  if (!option || (picker && !file)) return;
  page.newCommonOption = undefined;

  await whileBusy(page, async () => {
    const uploads = page.injector.get(ImageUploadService);
    const [img, imgthumb] = file ? await uploads.imgupload(file, 'shopstuff', copy.shopkey) : [];
    const added = arrayUnion<CommonOption>({ ...option, ...(img && { img, imgthumb }) });
    if (!(await copy.save({ 'addorder_option.commonOptions': added }))) uploads.delete(img?.path, imgthumb?.path);
  });
}

export async function editOption(page: RegisterPage, option: CommonOption) {
  const answer = await page.ask(messages =>
    messages.form({
      header: `Edit ${option.name}`,
      message: howItPrints('(this option)'),
      backdropDismiss: false,
      fields: {
        name: { label: 'Name', placeholder: 'Enter option name', value: option.name },
        printtext: { label: 'Print Text', placeholder: 'Text to print', value: option.printtext },
      },
      buttons: ['Cancel', 'Remove', 'Edit'],
    }),
  );
  if (!answer) return;

  await whileBusy(page, async () => {
    const isRemoved = answer.button === 'Remove';
    await replaceEverywhere(page, option, copy => (isRemoved ? [] : [{ ...copy, ...answer.values }]));
    if (isRemoved) await page.injector.get(ImageUploadService).deleteImages(option, page.messages);
  });
}

/**
 * In the shop and in every item together. Others may add an option to the shop meanwhile. Of an item only its common options are written,
 * so its price or stock may change too.
 */
async function replaceEverywhere(
  { db, shopkey }: RegisterPage,
  { randomkey }: CommonOption,
  replace: (copy: CommonOption) => CommonOption[],
) {
  const isIt = (option: CommonOption) => option.randomkey === randomkey;
  const replaced = (options: CommonOption[] = []) => options.flatMap(option => (isIt(option) ? replace(option) : [option]));

  const items = await db.list({ collection: menuPath(shopkey) }, { serverOnly: true });
  const replacing = db.transaction(async transaction => {
    const shop = await transaction.get(shopPath(shopkey));
    transaction.update(shopPath(shopkey), { 'addorder_option.commonOptions': replaced(shop?.addorder_option?.commonOptions) });
    for (const { id, data } of items)
      if (data.commonOptions?.some(isIt)) transaction.update(menuItemPath(shopkey, id), { commonOptions: replaced(data.commonOptions) });
  });
  await within(PATIENCE_MS, replacing);
}

async function whileBusy(page: RegisterPage, work: () => Promise<void>) {
  page.comoptLoading = true;
  await work().catch(error => tellFailure(page.messages, 'The option was not saved.', error));
  page.comoptLoading = false;
}
