import { computed, Directive, inject, input } from '@angular/core';
import { getTextColorLight } from '#records';
import { DateAgoPipe } from '#ui';
import type { KitchenOptions } from '../setting/options';
import { type KdsDocket, warnlevel } from './kds-docket';

/** What a card and a row both show of their docket: its age, and the colour of its head. */
@Directive()
export abstract class DocketView {
  readonly docket = input.required<KdsDocket>();
  readonly options = input.required<KitchenOptions>();

  readonly headerFontColor = computed(() => getTextColorLight(this.docket().headerColor));
  readonly ageClass = (now: Date) => (this.docket().headerColor ? '' : `wait${warnlevel(this.docket(), now)}`);
  readonly age = (now: Date) => this.dateAgo.transform(now.getTime() - this.docket().since, undefined, this.options().itemcontrol);
  private readonly dateAgo = inject(DateAgoPipe);
}
