/*
 * Keeps the list of partner shops by adding a typed key or removing ticked entries, and switches
 * the franchise alert.
 */
import { arrayRemove, arrayUnion } from '#platform';
import { HubPart } from '../../hub-part';
import { readTypedShop } from '../typed-shop';

/** The shop's partner shops. */
export class Franchise extends HubPart {
  async addfranchise() {
    // The copy is taken before the questions, so the duplicate check and the save concern the same
    // shop even if the page changes meanwhile.
    const { copy } = this.settings;
    const field = { label: 'shopkey', placeholder: 'shopkey' };
    const typed = await this.questions.ask(messages =>
      messages.prompt({ header: 'Add Franchise', message: 'Enter shop key to add', field, ok: 'Add' }),
    );
    const shopkey = typed?.trim();
    if (!shopkey) return;
    // Compares the keys alone, because arrayUnion skips only an entry that is equal as a whole.
    if (copy.settings().franchiseList.some(partner => partner.shopkey === shopkey)) return this.questions.presentToast('Exists shop');
    if (await readTypedShop(this.db, this.questions.messages, shopkey)) await copy.save({ franchiseList: arrayUnion({ shopkey }) });
  }

  async removefranchise() {
    // The value is the whole entry, since arrayRemove needs an equal element and a bare key would
    // match nothing.
    const options = this.settings.shopoptions.franchiseList.map(partner => ({ label: partner.shopkey, value: partner }));
    const ticked = await this.questions.ask(messages =>
      messages.chooseMany({ header: 'Delete Franchise', message: 'Select shopkey below to delete', options, ok: 'Delete' }),
    );
    if (ticked?.length) await this.settings.copy.save({ franchiseList: arrayRemove(...ticked) });
  }

  franchiseAlertToggle(franchiseAlert: boolean) {
    return this.settings.copy.save({ franchiseAlert });
  }
}
