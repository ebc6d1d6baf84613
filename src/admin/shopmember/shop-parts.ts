import { inject } from '@angular/core';
import { randomKey, type ShopPart } from '#records';
import { hasRoomForPart, type MemberRecord, newPartRefusal, TOO_MANY_PARTS } from '#records/members';
import type { Messages } from '#ui';
import { ShopMembers } from '../shop-members';
import type { Team } from './team';

/** The parts into which a shop divides its people, such as kitchen and floor. */
export class ShopParts {
  private readonly shopMembers = inject(ShopMembers);

  constructor(
    private readonly team: Team,
    private readonly messages: Messages,
  ) {}

  async addpart(part?: ShopPart) {
    const { shopMembers, messages } = this;
    const { key, partlist, viewer } = this.team;
    if (!part && !hasRoomForPart(partlist)) return void messages.toast(TOO_MANY_PARTS);
    const hiding = part && viewer.admin ? [part.hide ? 'Unhide (admin)' : 'Hide (admin)'] : [];
    const answer = await messages.form({
      header: part ? 'Edit Part' : 'New Part',
      message: "Please enter the name of divider\naccording to the store's structures\ne.g. part / section / group / team",
      fields: { title: { label: 'Title', placeholder: 'New Part', value: part?.title, attributes: { maxlength: 100 } } },
      buttons: ['Cancel', ...hiding, 'Confrm'],
    });
    if (!answer) return;
    if (part && answer.button !== 'Confrm') return this.change(() => shopMembers.editPart(key, part.partkey, { hide: !part.hide }));

    const { title } = answer.values;
    if (!title.trim()) return;
    if (part) return this.change(() => shopMembers.editPart(key, part.partkey, { title }));
    const refusal = newPartRefusal(partlist, title);
    if (refusal) messages.toast(refusal);
    else await this.change(() => shopMembers.addPart(key, { partkey: randomKey(), title }));
  }

  async setPart({ id, shoppart }: MemberRecord) {
    const { team, messages } = this;
    if (!team.partlist.length) return void messages.toast('No part list. Please add it first');
    const parts = team.partlist
      .filter(part => !part.hide)
      .map(part => ({ text: part.title, value: part, role: part.partkey === shoppart?.partkey ? ('selected' as const) : undefined }));
    const releasing = shoppart ? [{ text: 'Release Part', value: null, role: 'destructive' as const }] : [];
    const chosen = await messages.sheet({ header: 'Select a part', buttons: [...parts, ...releasing, 'Cancel'] });
    if (typeof chosen !== 'object') return;
    team.showAhead(id, { shoppart: chosen });
    await team.change('The part was not changed.', () => this.shopMembers.setPart(team.key, id, chosen?.partkey ?? null));
  }

  async deletePart({ partkey, title }: ShopPart) {
    const question = { header: 'Delete Part', subHeader: title, message: 'the part that set on member will be cleared.', ok: 'Delete' };
    if (await this.messages.confirm(question)) await this.change(() => this.shopMembers.deletePart(this.team.key, partkey));
  }

  reorderPartlist(position: number, direction: 'up' | 'down') {
    const { key, partlist } = this.team;
    return this.change(() => this.shopMembers.movePart(key, partlist[position].partkey, direction));
  }

  private async change(write: () => Promise<unknown>) {
    this.team.loading = true;
    await this.team.change('The part was not saved.', write);
  }
}
