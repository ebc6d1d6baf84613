import { NgModule } from '@angular/core';
import { RouterModule } from '@angular/router';
import { customoptionModal } from '#menu';
import { cartModal, detailModal, paxPopover } from '#ordering/cart';
import { addorderModal, tablenumberModal } from '..';
import { divideitemPopover } from '../divideitem';
import { AddorderPage } from './addorder.page';

@NgModule({ imports: [RouterModule.forChild([{ path: '', component: AddorderPage }])] })
export class AddorderPageModule {
  /** The board fetches this module ahead, and with it all that taking an order needs when the network has gone. */
  constructor() {
    const dialogs = [addorderModal, tablenumberModal, detailModal, customoptionModal, paxPopover, divideitemPopover, cartModal];
    for (const { load } of dialogs) load().catch(() => undefined);
  }
}
