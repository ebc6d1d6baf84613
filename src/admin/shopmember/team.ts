import { inject } from '@angular/core';
import { AuthDataService, GlobalVarService } from '#app';
import { type Held, Turns } from '#platform';
import type { ShopPart } from '#records';
import { inDisplayOrder, type MemberList, type MemberRecord } from '#records/members';
import type { Messages } from '#ui';
import { isRefusal, ShopMembers, tellMembersFailure } from '../shop-members';
import { viewerOf } from './viewer';

/** The people of one shop and the parts that they work in, as they are stored or about to be. */
export class Team {
  private readonly gv = inject(GlobalVarService);
  private readonly authdata = inject(AuthDataService);
  private readonly shopMembers = inject(ShopMembers);

  /** The shop's. */
  key = '';
  title = '';
  memberskey: string[] = [];
  /** In display order. An id that stands twice has two cards. */
  members: MemberRecord[] = [];
  membersOrdering?: string;
  partlist: ShopPart[] = [];
  /** Those without a part, then the members of each part. */
  byPart: MemberRecord[][] = [[]];
  holderuid?: string;
  holderdata?: MemberList['holder'];

  viewer = viewerOf(this.gv.user);
  /** The viewer has withdrawn, and may not read the list again. */
  hasLeft = false;
  /** A modal groups by role until it is itself told otherwise. */
  followsOrdering = true;
  loading = true;
  /** Why there is no list. */
  failure?: { reason?: string };

  private stored?: MemberList;
  private readonly turns = new Turns();
  private openChanges = 0;

  constructor(
    private readonly messages: Messages,
    private readonly held: Held,
  ) {}

  /** Changes are on their way, or the list that shows them. */
  get isAtWork() {
    return !!this.openChanges || this.held.has('load');
  }

  get holdername() {
    return this.holderdata?.name;
  }

  get holdercontact() {
    return this.holderdata?.contact;
  }

  get smallcard() {
    return this.partlist.length > 1;
  }

  get partlistCount() {
    return this.byPart.map(members => members.length);
  }

  followViewer() {
    this.held.open('viewer', () => this.authdata.user$.subscribe(user => (this.viewer = viewerOf(user))));
  }

  async getdata() {
    if (this.hasLeft) return;
    this.failure = undefined;
    try {
      this.stored = await this.held.latest('load', this.shopMembers.list(this.key));
    } catch (error) {
      console.warn('The members did not load.', error);
      if (isRefusal(error)) this.failure = { reason: (error as Error).message };
      else if (this.stored) tellMembersFailure(this.messages, 'The members did not load.', error);
      else this.failure = {};
    }
    if (this.stored) this.show(this.stored);
    this.held.release('load');
    this.loading = false;
  }

  /** Changes go out one after the other, and after the last the page shows what is stored. False when this one failed. */
  async change(whatFailed: string, write: () => Promise<unknown>): Promise<boolean> {
    this.held.release('load');
    this.openChanges++;
    try {
      await this.turns.take(this.key, write);
      return true;
    } catch (error) {
      tellMembersFailure(this.messages, whatFailed, error);
      return false;
    } finally {
      if (!--this.openChanges) void this.getdata();
    }
  }

  /** For a change that is on its way. */
  showAhead(id: string, fields: Partial<MemberRecord>) {
    this.members = this.members.map(member => (member.id === id ? { ...member, ...fields } : member));
    this.counting();
  }

  counting() {
    const partkeys = [undefined, ...this.partlist.map(part => part.partkey)];
    this.byPart = partkeys.map(partkey => this.members.filter(member => member.shoppart?.partkey === partkey));
  }

  private show({ title, memberskey, members, membersOrdering, partlist, holderuid, holder }: MemberList) {
    Object.assign(this, { title, memberskey, partlist, holderuid, holderdata: holder });
    this.membersOrdering = this.followsOrdering ? membersOrdering : undefined;
    const cards = memberskey.flatMap(id => members.find(member => member.id === id) ?? []);
    this.members = inDisplayOrder(cards, this.membersOrdering);
    this.counting();
  }
}
