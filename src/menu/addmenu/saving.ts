import { inject } from '@angular/core';
import { GlobalVarService } from '#app';
import { arrayUnion, increment, serverTime, Timestamp } from '#platform';
import { categoriesOf, docIn, isOrWas, type MenuCategory, type MenuItem, slugOf, userPath, type Written } from '#records';
import { tellIfQueued } from '#ui';
import { type Basics, matchingCategory } from './basics/basics';
import type { Images } from './images/images';
import type { OptionSets } from './options/option-sets';
import { problemOf, settleSet } from './options/set-rules';
import { isComplete, itemRecord, mergedOptions, withoutOvertaken } from './record';
import { EditorPart } from './section';

/** Stores the item, or deletes it. */
export class Saving extends EditorPart {
  private readonly gv = inject(GlobalVarService);

  constructor(
    private readonly basics: Basics,
    private readonly images: Images,
    private readonly optionSets: OptionSets,
  ) {
    super();
  }

  saveableCheck() {
    const { item, discount, menukey, nowsaving } = this.editing;
    return isComplete(item, discount) && !(this.basics.dupmenu && !menukey) && !nowsaving && !this.images.loading;
  }

  /** The item, its new category and the shop's count are stored together or not at all, so a second try stores it once. */
  async save() {
    const { editing } = this;
    if (editing.nowsaving || this.images.loading || editing.closed) return;
    // On a touch screen a tap on Save need not take the focus from the field that was typed in last.
    this.basics.stringTrimmer();
    this.basics.textareaBlured();
    const problem = this.firstProblem();
    if (problem) return void this.messages.toast(problem);
    if (await editing.write('The item was not saved.', () => this.store())) editing.close(true);
  }

  async removemenu() {
    const { editing, db } = this;
    if (!(await this.removeAlert()) || editing.nowsaving) return;
    const isGone = await editing.write('The item was not deleted.', async () => {
      // Somebody else may have deleted it, and counted it off, meanwhile.
      const stillThere = await db.current(editing.itemPath).then(Boolean, () => true);
      await db.batch(writes => {
        writes.delete(editing.itemPath);
        if (stillThere) writes.update(this.editing.shop.shopPath, { itemcount: increment(-1) });
      });
    });
    if (!isGone) return;
    editing.close(true);
    this.messages.toast('The item has been deleted.');
  }

  private removeAlert() {
    return this.messages.confirm({
      header: 'Delete Menu Item',
      subHeader: 'Are you sure want to delete this item?',
      message: 'If this menu is last item on the category, Please open and save category setting after deleting',
      ok: 'Okay!',
    });
  }

  /** Fills in the empty costs of the option sets on the way. */
  private firstProblem(): string | undefined {
    const { item, hasPlate, sets } = this.editing;
    const { discountrate, discounttype } = this.editing.discount;
    if (!slugOf(item.name)) return 'Please check menu name';
    if (!slugOf(item.category)) return 'Please check category';
    if (!this.editing.shop.shopkey) return 'Please sign in to your shop first.';
    if (hasPlate) return undefined;
    if (discountrate && (discountrate < 0 || (discounttype === '%' && discountrate > 100))) return 'Please check the discount';

    for (const [position, set] of sets.entries()) {
      const problem = problemOf(set);
      if (problem) {
        this.optionSets.showOptionProblem(position);
        return problem;
      }
      settleSet(set);
    }
    return undefined;
  }

  private async store() {
    const { db } = this;
    const { item, menukey, discount, shop } = this.editing;
    const { user } = this.gv;
    const newCategories = await this.settleCategory();
    const record = menukey ? await this.safeRecord() : itemRecord({ ...item, menustatus: true }, discount);
    const savedBy = { name: user?.name || 'no user name', uid: user?.uid ?? null, role: user?.shopowner ?? null };
    const document = { ...record, lastUpdated: { ...savedBy, servertime: serverTime() } };
    const id = menukey ?? db.newId();
    const shopChanges = {
      ...(!menukey && { itemcount: increment(1) }),
      ...(record.category && newCategories.length > 0 && { newOrderedCate: arrayUnion(...newCategories) }),
    };

    const outcome = await db.batch(writes => {
      if (menukey) writes.update(this.editing.itemPath, document);
      else writes.set(docIn(shop.menuPath, id), document as Written<MenuItem>);
      if (Object.keys(shopChanges).length) writes.update(shop.shopPath, shopChanges);
    });
    Object.assign(item, record, { id, lastUpdated: { ...savedBy, servertime: Timestamp.now() } });
    tellIfQueued(this.messages, outcome);
    if (newCategories.length && this.gv.shoptemp?.data.groupfunc_client)
      this.messages.toast(`"${item.category}" is in no group yet, so customers do not see it. Please arrange the categories.`, {
        duration: 10_000,
        button: 'OK',
      });
    if (!menukey && user) this.markMenuRegistered(user.uid).catch(error => console.warn('The first item was not noted.', error));
  }

  private async safeRecord() {
    const { editing } = this;
    const { snapshot } = editing;
    const stored = await this.db.current(editing.itemPath).catch(() => undefined);
    const record = editing.record();
    if (stored) Object.assign(record, mergedOptions(record, editing.reopened(snapshot), editing.reopened(stored)));
    return withoutOvertaken(record, editing.editedFields(), snapshot, stored);
  }

  /** Gives the item its category's name as it is by now, or else answers with what the shop's list has to gain. */
  private async settleCategory(): Promise<MenuCategory[]> {
    const { item } = this.editing;
    const shop = await this.db.current(this.editing.shop.shopPath).catch(() => undefined);
    const listed = shop ? categoriesOf(shop) : this.editing.shop.orderedCategories;
    // Unknown: an item may well be in a category that the list lacks, but the list must not hold one twice.
    if (!listed) return [];

    const isPicked = !!matchingCategory(this.editing.shop.categories ?? [], item.category);
    const known =
      matchingCategory(listed, item.category) ?? (isPicked ? listed.find(category => isOrWas(category, item.category)) : undefined);
    item.category = known?.name ?? item.category;
    if (known) return [];
    // An older shop keeps its list under another name, which the new list would hide.
    const carriedOver = shop && !shop.newOrderedCate ? listed : [];
    return [...carriedOver, { limit: null, name: item.category, slug: slugOf(item.category), visible: true }];
  }

  private async markMenuRegistered(uid: string) {
    const profile = await this.db.get(userPath(uid));
    if (!profile?.menuregistered) await this.db.update(userPath(uid), { menuregistered: true });
  }
}
