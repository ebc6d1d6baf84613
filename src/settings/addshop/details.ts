import { inject } from '@angular/core';
import { type Shop, slugOf } from '#records';
import { keywordsOfName } from '#records/shop-search';
import { Messages } from '#ui';
import { judgeKeyword, ownKeywords } from './keywords';

/** What customers read of the shop and find it by, and its colour. */
export class ShopDetails {
  private readonly messages = inject(Messages);

  name = '';
  shortinfo = '';
  contact = '';
  email = '';
  pointColor = '';
  /** The typed keywords, without those that the name yields. */
  searchKeyword: string[] = [];

  show(shop: Shop) {
    for (const field of ['name', 'shortinfo', 'contact', 'email', 'pointColor'] as const) this[field] = String(shop[field] ?? '');
    this.searchKeyword = ownKeywords(this.name, shop.searchKeyword ?? []);
  }

  get fields() {
    const name = this.name.trim();
    return {
      name,
      namelower: slugOf(name),
      searchKeyword: [...keywordsOfName(name), ...this.searchKeyword],
      shortinfo: this.shortinfo,
      contact: this.contact.trim(),
      email: this.email.trim(),
      pointColor: this.pointColor,
    } satisfies Shop;
  }

  /** A blank or a comma ends a keyword, as Enter does. They are looked for in the text: phones' keyboards do not name their keys. */
  keywordinput(field: { value?: string | number | null }, isEnter = false) {
    const typed = String(field.value ?? '');
    if (!isEnter && !/[ ,]$/.test(typed)) return;
    const verdict = judgeKeyword(typed, this.searchKeyword);
    if ('keyword' in verdict) this.searchKeyword.push(verdict.keyword);
    else this.messages.toast(verdict.complaint);
    field.value = '';
  }

  delkeyword(at: number) {
    this.searchKeyword.splice(at, 1);
  }

  clearColor() {
    this.pointColor = '';
  }
}
