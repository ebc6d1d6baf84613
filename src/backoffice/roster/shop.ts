import { inject } from '@angular/core';
import { GlobalVarService } from '#app';
import type { Doc } from '#platform';
import type { RosterOptions, Shop } from '#records';
import { dayIn } from '#records/roster';
import { viewerOf } from './rules/viewer';

/** The shop whose roster it is, and what the person at the screen may do in it. */
export class RosterShop {
  private readonly gv = inject(GlobalVarService);
  shopkey = '';
  shopdata: Shop = {};
  viewer = viewerOf(undefined, {});

  get today() {
    return dayIn(this.shopdata, new Date());
  }

  get roster_options(): RosterOptions {
    return this.shopdata.roster_options ?? {};
  }

  /** Others get only their own records. */
  get readsAll() {
    return this.viewer.managable || !!this.roster_options.memberCheckOtherShift;
  }

  follow({ id, data }: Doc<Shop>) {
    this.shopkey = id;
    this.shopdata = data;
    this.viewer = viewerOf(this.gv.user, data);
  }
}
