/*
 * Lets platform staff look up accounts by text, tab or role and correct single fields of them. A
 * choice of filter goes through `getdata` or `roleSelector` to `list.show`, and the rows come back
 * through `ulist`. `getdata` reads `searchtype` and `searchstr`, so both must be set before it is
 * called. Corrections end in `correct`, which waits for the database before it changes the row in
 * the list.
 */
import { Component, inject, type OnDestroy } from '@angular/core';
import { IonSelect } from '@ionic/angular/ion-select';
import { IonSelectOption } from '@ionic/angular/ion-select-option';
import { GlobalVarService } from '#app';
import { Database, type Doc } from '#platform';
import { userPath, type UserProfile } from '#records';
import { shoplistOf } from '#records/members';
import { Messages, tellFailure, tellIfQueued } from '#ui';
import { UiModule } from '#ui/controls';
import { ListParts, PagedList, type Refresher } from '../lists/parts';
import { UserCardComponent } from './user-card.component';
import * as lists from './user-lists';

/**
 * Callers pass just the fields that they change, and the others stay out of the write.
 */
type Corrected = Pick<UserProfile, 'admin' | 'developer' | 'accounttype' | 'shopkey' | 'shopname' | 'shopowner'>;

/** Finds accounts, and corrects what the platform holds about them. */
@Component({
  selector: 'app-user',
  imports: [UiModule, ListParts, IonSelect, IonSelectOption, UserCardComponent],
  templateUrl: './user.page.html',
  styleUrl: './user.page.scss',
})
export class UserPage implements OnDestroy {
  private readonly gv = inject(GlobalVarService);
  private readonly db = inject(Database);
  readonly tabs = lists.TABS;
  readonly roles = lists.ROLES;
  readonly icons = lists.SEARCH_FIELDS;
  type: lists.UserListType = 'search';
  searchtype: lists.SearchField = 'contact';
  searchstr = '';
  /** The role filter whose result is shown. */
  role?: string;
  /**
   * Field initializers run from top to bottom, so `db` has to be set above this line.
   */
  readonly list = new PagedList<UserProfile>(this.db);
  private readonly messages = inject(Messages).withDefaults({ toast: { duration: 2200 } });

  get ulist() {
    return this.list.rows;
  }

  ngOnDestroy() {
    this.list.release();
  }

  getdata(type: lists.UserListType = 'search') {
    this.type = type;
    this.role = undefined;
    return this.list.show(lists.usersWith(type === 'search' ? this.typedSearch() : lists.TAB_FILTERS[type]));
  }

  search(text: string | null | undefined) {
    this.searchstr = text ?? '';
    // On another tab the text is only kept: calling `getdata` without an argument there would
    // switch the page to the search tab.
    if (this.type === 'search') void this.getdata();
  }

  async doRefresh(refresher: Refresher) {
    await this.getdata(this.type);
    refresher.complete();
  }

  changeSearchType() {
    const fields = Object.keys(lists.SEARCH_FIELDS) as lists.SearchField[];
    // The remainder leads from the last field back to the first: with three fields, index 2 gives
    // (2 + 1) % 3 = 0.
    this.searchtype = fields[(fields.indexOf(this.searchtype) + 1) % fields.length];
    this.search('');
  }

  roleSelector(role: string) {
    this.role = role;
    return this.list.show(lists.usersWith(lists.ROLES.find(({ value }) => value === role)?.filter));
  }

  async turnOffAdmin({ id }: Doc<UserProfile>, flag: 'admin' | 'developer') {
    // The flag's name becomes the key, so `developer` writes `{ developer: false }`. It can only
    // take a right away, never grant one.
    if (this.gv.user?.admin) await this.correct(id, { [flag]: false });
  }

  async changetype({ id }: Doc<UserProfile>) {
    const accounttype = await this.messages.alert({ subHeader: 'Select a status', buttons: ['Personal', 'Business', 'Cancel'] });
    // The text of the tapped button is itself the value that is stored, so renaming a button
    // changes the data.
    if (accounttype && accounttype !== 'Cancel') await this.correct(id, { accounttype }, `Type set ${accounttype}`);
  }

  async selectShop({ id, data }: Doc<UserProfile>) {
    const options = shoplistOf(data).map(entry => ({ label: entry.shopname ?? entry.shopkey, value: entry }));
    if (!options.length) return void this.messages.toast('No shoplist');
    const answer = await this.messages.chooseAnd({ header: 'Select Shop', options, buttons: ['Cancel', 'Confirm'] });
    if (!answer) return;
    // Confirming without a choice leaves `chosen` undefined. The empty object then makes all three
    // values undefined, which ends in the message below instead of an exception.
    const { shopkey, shopname, role } = answer.chosen ?? {};
    if (shopkey && shopname && role) await this.correct(id, { shopkey, shopname, shopowner: role });
    else this.messages.toast('Wrong Datas');
  }

  private typedSearch() {
    if (this.searchstr.length >= lists.SHORTEST_SEARCH) return lists.searchFilter(this.searchtype, this.searchstr);
    // An empty field is no mistake, so it gets no message. In both cases the caller receives
    // undefined instead of a filter.
    if (this.searchstr) this.messages.toast('Keyword should be over 3 letters');
    return undefined;
  }

  private async correct(uid: string, fields: Corrected, success?: string) {
    try {
      // The write is awaited before anything is told. If it throws, neither the success message
      // nor the change of the row below happens.
      tellIfQueued(this.messages, await this.db.update(userPath(uid), fields), success);
      this.list.change(uid, fields);
    } catch (error) {
      tellFailure(this.messages, 'The user was not changed.', error);
    }
  }
}
