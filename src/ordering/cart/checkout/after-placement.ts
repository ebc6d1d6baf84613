import { InjectionToken } from '@angular/core';
import type { Order } from '#records';

export type AfterPlacement = (id: string, order: Order) => unknown;

/** Runs once for each order that a customer's cart has placed, whichever way it was paid. */
export const afterPlacement = new InjectionToken<AfterPlacement>('afterPlacement', { providedIn: 'root', factory: () => () => undefined });
