import { inject } from '@angular/core';
import { ImageUploadService } from '#app/image-upload';
import { arrayUnion, within } from '#platform';
import { type CommonOption, menuItemPath, menuPath, randomKey, shopPath } from '#records';
import { tellFailure } from '#ui';
import { type FilePicker, takeFiles } from '#ui/editing';
import { HubPart } from '../../hub-part';

const PATIENCE_MS = 10_000;

const howItPrints = (name: string) => `If text to print isn't entered, it will be printed\n"No ${name}" when it's selected`;

/** The parts of a dish that guests may leave out. The shop lists them, and each menu item holds copies of its own. */
export class CommonOptions extends HubPart {
  private readonly imgupload = inject(ImageUploadService);
  comoptLoading = false;
  /** Named, and waiting for its picture to be chosen. */
  private newCommonOption?: CommonOption;

  async nameCommonOptions(picker: { click(): void }) {
    const answer = await this.questions.ask(messages =>
      messages.form({
        header: 'Add New Common Option',
        message: howItPrints("'option name'"),
        backdropDismiss: false,
        fields: { name: { label: 'Name', placeholder: 'Name' }, printtext: { label: 'Print Text', placeholder: 'Text to print' } },
        buttons: ['Cancel', 'Save with image', 'Save'],
        // A browser opens its file chooser only during the tap.
        check: ({ name, printtext }, button) => {
          this.newCommonOption = { randomkey: randomKey(), name: name || 'Unnamed', printtext };
          if (button === 'Save with image') picker.click();
          return true;
        },
      }),
    );
    if (answer?.button === 'Save') await this.addCommonOptions();
  }

  /** Adds the option that was named last, with the picture chosen in `picker` if there is one. */
  async addCommonOptions(picker?: FilePicker) {
    const { newCommonOption: option } = this;
    const { copy } = this.settings;
    const [file] = picker ? takeFiles(picker) : [];
    if (!option || (picker && !file)) return;
    this.newCommonOption = undefined;

    await this.whileBusy(async () => {
      const [img, imgthumb] = file ? await this.imgupload.imgupload(file, 'shopstuff', copy.shopkey) : [];
      const added = arrayUnion<CommonOption>({ ...option, ...(img && { img, imgthumb }) });
      if (!(await copy.save({ 'addorder_option.commonOptions': added }))) this.imgupload.delete(img?.path, imgthumb?.path);
    });
  }

  async editCommonOptions(option: CommonOption) {
    const answer = await this.questions.ask(messages =>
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

    await this.whileBusy(async () => {
      const isRemoved = answer.button === 'Remove';
      await this.replaceEverywhere(option, copy => (isRemoved ? [] : [{ ...copy, ...answer.values }]));
      if (isRemoved) await this.imgupload.deleteImages(option, this.settings.shopkey, this.questions.messages);
    });
  }

  /**
   * In the shop and in every item together. Others may add an option to the shop meanwhile. Of an item only its common options are written,
   * so its price or stock may change too.
   */
  private async replaceEverywhere({ randomkey }: CommonOption, replace: (copy: CommonOption) => CommonOption[]) {
    const { shopkey } = this.settings;
    const isIt = (option: CommonOption) => option.randomkey === randomkey;
    const replaced = (options: CommonOption[] = []) => options.flatMap(option => (isIt(option) ? replace(option) : [option]));

    const items = await this.db.list({ collection: menuPath(shopkey) }, { serverOnly: true });
    const replacing = this.db.transaction(async transaction => {
      const shop = await transaction.get(shopPath(shopkey));
      transaction.update(shopPath(shopkey), { 'addorder_option.commonOptions': replaced(shop?.addorder_option?.commonOptions) });
      for (const { id, data } of items)
        if (data.commonOptions?.some(isIt)) transaction.update(menuItemPath(shopkey, id), { commonOptions: replaced(data.commonOptions) });
    });
    await within(PATIENCE_MS, replacing);
  }

  private async whileBusy(work: () => Promise<void>) {
    this.comoptLoading = true;
    await work().catch(error => tellFailure(this.questions.messages, 'The option was not saved.', error));
    this.comoptLoading = false;
  }
}
