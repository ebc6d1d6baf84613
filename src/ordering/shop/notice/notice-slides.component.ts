/*
 * Decides which of two offers a shop page shows, the gift cards and the notice, and opens the
 * gift-card sale. Both decisions are getters over the shop's current state, so they follow it
 * without being told of a change.
 */
import { NgTemplateOutlet } from '@angular/common';
import { Component, Input } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { gift, megaphone } from 'ionicons/icons';
import { giftcardSaleModal } from '#rewards/giftcards/buy';
import { useIcons } from '#ui';
import { SlidesComponent } from '#ui/slides';
import type { ShopState } from '../shop/shop-state';
import type { ShopNotice } from './shop-notice';

useIcons({ gift, megaphone });

/** The gift-card offer and the beginning of the notice. What makes them slide is loaded only when there are both. */
@Component({
  selector: 'app-notice-slides',
  imports: [IonIcon, NgTemplateOutlet, SlidesComponent],
  templateUrl: './notice-slides.component.html',
  styleUrl: './notice-slides.component.scss',
})
export class NoticeSlidesComponent {
  @Input({ required: true }) shop!: ShopState;
  @Input({ required: true }) notice!: ShopNotice;

  protected readonly noticePanelOptions = { autoplay: 5000, perView: 'auto', gap: 10 } as const;

  /**
   * A missing shop, feature list or flag counts as not selling.
   */
  get sellsGiftcards() {
    return !!this.shop.shopdata?.testfeature?.eGiftcard;
  }

  /**
   * Customers see it only when there is text; administrators and managers see it even when it is
   * empty.
   */
  get showsNotice() {
    const { facts, viewer } = this.shop;
    return !!facts.shopnotice || viewer.admin || viewer.manager;
  }

  openPurchaseEGiftcardModal() {
    const { dialogs, held, key, shopdata } = this.shop;
    // The sale needs the shop's data, so until that is there a tap does nothing.
    if (shopdata) void dialogs.open(held, giftcardSaleModal, { shopkey: key, shopdata });
  }
}
