import { inject, Injectable } from '@angular/core';
import { CloudFunctions, errorCode } from '#platform';
import type { ShopPart, ShopRole, WageEntry } from '#records';
import type { FoundPerson, HandOverOutcome, MemberList, PermissionChanges, PersonSearch, Rates } from '#records/members';
import type { Messages } from '#ui';

/** The failures whose message is the function's own, and meant for the person. */
const REFUSALS = ['permission-denied', 'not-found', 'invalid-argument', 'resource-exhausted', 'unauthenticated'];

export const isRefusal = (error: unknown) => REFUSALS.some(code => errorCode(error) === `functions/${code}`);

/** What did not happen, and the function's reason. Without an answer it may have happened all the same. */
export function tellMembersFailure(messages: Messages, whatFailed: string, error: unknown) {
  console.warn(whatFailed, error);
  const text = isRefusal(error) ? `${whatFailed} ${(error as Error).message}` : 'There was no answer. Check the connection and try again.';
  messages.toast(text, { color: 'danger', duration: 5000 });
}

/** What a shop does to its people. Each call needs the network, and is stored whole or not at all. */
@Injectable({ providedIn: 'root' })
export class ShopMembers {
  private readonly functions = inject(CloudFunctions);

  list(shopkey: string) {
    return this.ask<MemberList>(shopkey, 'list');
  }

  find(shopkey: string, search: PersonSearch) {
    return this.ask<FoundPerson[]>(shopkey, 'find', search);
  }

  /** `search` is the one that has found this person. */
  add(shopkey: string, uid: string, role: ShopRole, search: PersonSearch) {
    return this.ask(shopkey, 'add', { uid, role, ...search });
  }

  remove(shopkey: string, uid: string) {
    return this.ask(shopkey, 'remove', { uid });
  }

  handOver(shopkey: string, contact: string) {
    return this.ask<HandOverOutcome>(shopkey, 'handOver', { contact });
  }

  /** Clears the member's permissions. */
  setRole(shopkey: string, uid: string, role: ShopRole) {
    return this.ask(shopkey, 'setRole', { uid, role });
  }

  setPermission(shopkey: string, uid: string, changes: PermissionChanges) {
    return this.ask(shopkey, 'setPermission', { uid, changes });
  }

  /** Whether the member may make the roster's attendance codes. */
  setCanGenerate(shopkey: string, uid: string, allowed: boolean) {
    return this.ask(shopkey, 'setCanGenerate', { uid, allowed });
  }

  /** An empty rate takes the one before it. Gives back what was stored. */
  setWages(shopkey: string, uid: string, rates: Rates) {
    return this.ask<WageEntry>(shopkey, 'setWages', { uid, ...rates });
  }

  setPart(shopkey: string, uid: string, partkey: string | null) {
    return this.ask(shopkey, 'setPart', { uid, partkey });
  }

  addPart(shopkey: string, part: ShopPart) {
    return this.ask(shopkey, 'addPart', part);
  }

  editPart(shopkey: string, partkey: string, changes: { title: string } | { hide: boolean }) {
    return this.ask(shopkey, 'editPart', { partkey, ...changes });
  }

  deletePart(shopkey: string, partkey: string) {
    return this.ask(shopkey, 'deletePart', { partkey });
  }

  movePart(shopkey: string, partkey: string, direction: 'up' | 'down') {
    return this.ask(shopkey, 'movePart', { partkey, direction });
  }

  private ask<Answer = null>(shopkey: string, action: string, details: object = {}) {
    return this.functions.call<Answer>('shopMembers', { shopkey, action, ...details });
  }
}
