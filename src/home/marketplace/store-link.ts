/*
 * Turns the code from a marketplace sign-in into a link between the signed-in person's shop and a
 * store. `connect` checks that the return belongs to this device, `exchange` trades the code for
 * tokens and stores, and its outcome decides which dialog follows or whether `settle` completes
 * the link. The shop gets the names and ids, while tokens and contact details go to its codes
 * document. Errors thrown on the way end in the one `catch` of `connect`.
 */
import { inject, Injectable } from '@angular/core';
import { AuthDataService } from '#app';
import { CloudFunctions, Database, deleteField, DeviceStorage, environment, Shell, within } from '#platform';
import { isOwnReturn, signOutAtMarketplace, unlinkStore } from '#platform/marketplace';
import { type MarketplaceStore, shopCodesPath, shopPath, shopsPath } from '#records';
import { Messages, tellFailure } from '#ui';

/**
 * Applies to the session alone; each request to a cloud function has its own, longer limit below.
 */
const SESSION_PATIENCE_MS = 10_000;
const REQUEST_PATIENCE_MS = 30_000;

/**
 * The three words are endings before anything was written to the shop; the object means that the
 * first batch has already gone through.
 */
type Outcome = 'no shop' | 'no store' | 'taken' | { shopkey: string; candidates: MarketplaceStore[] };

const linkTo = ({ id, name, contact }: MarketplaceStore) => ({ name: contact?.name, storeName: name, storeId: id });

/** Anybody can read the shop, so these stand with its codes. */
const accountOf = ({ contact }: MarketplaceStore) => ({ email: contact?.email, phoneNumber: contact?.phone_number });

/** Links the current shop to its store on the delivery marketplace, with the code that a sign-in there brings back. */
@Injectable({ providedIn: 'root' })
export class StoreLink {
  private readonly authdata = inject(AuthDataService);
  private readonly db = inject(Database);
  private readonly functions = inject(CloudFunctions);
  private readonly messages = inject(Messages);
  private readonly shell = inject(Shell);
  private readonly storage = inject(DeviceStorage);

  async connect(code: string, state: string | null) {
    // Checked before any request, so a return with a foreign `state` ends here without a message.
    if (!(await isOwnReturn(this.storage, state))) return;
    try {
      const outcome = await this.messages.while(this.exchange(code), 'Connecting to Uber...');
      if (outcome === 'no shop')
        this.messages.toast('Sign in as a member of your shop, then connect it to Uber again.', { duration: 5000 });
      else if (outcome === 'no store') await this.offerAnotherAccount();
      else if (outcome === 'taken') await this.tellTaken();
      else await this.settle(outcome.shopkey, outcome.candidates);
    } catch (error) {
      tellFailure(this.messages, 'The shop was not connected to Uber.', error);
    }
  }

  private async exchange(code: string): Promise<Outcome> {
    // A session that fails or takes over ten seconds becomes null, and so 'no shop' with its
    // advice to sign in, not a general failure.
    const shopkey = (await within(SESSION_PATIENCE_MS, this.authdata.knownUser()).catch(() => null))?.shopkey;
    if (!shopkey) return 'no shop';
    const provisionAccessToken = await this.token('/getUberEatsProvisioningAccessToken', code);
    // Only the first store is taken; its id decides on the holders and later picks the candidates.
    const [store] = await this.stores('/getUberLoginStoreInfo', provisionAccessToken);
    if (!store) return 'no store';
    const holders = await this.db.list({ collection: shopsPath, where: [['uber.storeId', '==', store.id]] }, { serverOnly: true });
    // Everybody can read a linked store's id, and any approved shop's staff can write it into their own. Signing in again is every month's work.
    if (holders.length && !holders.some(({ id }) => id === shopkey)) return 'taken';

    const accessToken = await this.token('/getUberEatsAccessToken', code);
    const stores = await this.stores('/getUberStoreInfo', accessToken);
    // One batch for both documents: the token goes to the codes, and `deleteField` removes one
    // that may still stand in the shop.
    await this.db.batch(writes => {
      writes.merge(shopPath(shopkey), { uber: { ...linkTo(store), provisionAccessToken: deleteField() } });
      writes.merge(shopCodesPath(shopkey), { uber: { provisionAccessToken } });
    });
    // Entries under the second token that have the linked id. If that token lists a, a and b while
    // the link is to a, two candidates remain; if it lists only b, none does and `settle` unlinks.
    return { shopkey, candidates: stores.filter(({ id }) => id === store.id) };
  }

  private async settle(shopkey: string, candidates: MarketplaceStore[]) {
    // The exchange has linked the shop by now, so finding no candidate means taking that link
    // back.
    if (!candidates.length) return this.unlink(shopkey);
    // Candidates share one store id, so the contact's name tells them apart; the first is ticked
    // beforehand.
    const options = candidates.map((value, at) => ({ label: value.contact?.name ?? value.name, value, checked: at === 0 }));
    const chosen =
      candidates.length === 1
        ? candidates[0]
        : await this.messages.choose({ header: 'Select Uber Eats Store', options, ok: 'Select', backdropDismiss: false });
    // Without a choice, what the exchange wrote stays as it is.
    if (!chosen) return;
    await this.db.batch(writes => {
      writes.update(shopPath(shopkey), { uber: { loginDate: new Date(), ...linkTo(chosen) } });
      writes.merge(shopCodesPath(shopkey), { uber: accountOf(chosen) });
    });
  }

  private async unlink(shopkey: string) {
    await this.messages.alert({
      header: 'No matching store data',
      message: 'There is no store data that matches the Uber Eats account. Please check the email address of the Uber Eats account.',
    });
    // Runs once the alert is closed, whatever the answer.
    await unlinkStore(this.db, shopkey);
  }

  private async offerAnotherAccount() {
    const message = 'This Uber account has no store. Please log in with a different account.';
    // Only a confirmed alert signs the person out at the marketplace; dismissing it keeps that
    // session.
    if (!(await this.messages.alert({ header: 'No Store', message }))) return;
    await signOutAtMarketplace(this.shell);
  }

  private tellTaken() {
    return this.messages.alert({
      header: 'Already Connected',
      message:
        'This Uber store is already connected to another store. To connect this store, please disconnect it from the other store first.',
    });
  }

  private async token(path: string, code: string) {
    // OAuth expects the redirect address of the sign-in again when the code is traded. Where there
    // is no `location`, the configured web origin serves.
    const redirectUri = `${globalThis.location?.origin ?? environment.appWebOrigin}/home`;
    const answer = await within(REQUEST_PATIENCE_MS, this.functions.get<{ access_token: string }>(path, { code, redirectUri }));
    if (!answer?.access_token) throw new Error('The marketplace gave no token.');
    return answer.access_token;
  }

  /** Posted: the `Authorization` header is taken by the person's own sign-in, and an address would be logged. */
  private async stores(path: string, token: string) {
    const answer = await within(REQUEST_PATIENCE_MS, this.functions.post<{ stores?: MarketplaceStore[] }>(path, { token }));
    // An empty list passes, as `exchange` reads it as 'no store'; only a missing one is an error.
    if (!answer?.stores) throw new Error('The marketplace named no stores.');
    return answer.stores;
  }
}
