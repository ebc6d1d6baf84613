/*
 * Lists a shop's gift cards by class and opens the dialogs that work on them. One load fills the
 * class lists and the totals. The filter, or else the search, then picks a view, which names the
 * list and the size field that the getters read; scrolling and fillScreen raise that size, so long
 * lists are drawn bit by bit. A status change is stored first and then patched into the loaded
 * lists, whereas the check dialog can ask for a fresh load.
 */
import { Component, DestroyRef, inject, type OnInit, ViewChild } from '@angular/core';
import { IonContent } from '@ionic/angular/ion-content';
import { IonInfiniteScroll } from '@ionic/angular/ion-infinite-scroll';
import { IonInfiniteScrollContent } from '@ionic/angular/ion-infinite-scroll-content';
import { IonSearchbar } from '@ionic/angular/ion-searchbar';
import { NavController } from '@ionic/angular/nav-controller';
import { settings } from 'ionicons/icons';
import { GlobalVarService } from '#app';
import { Held } from '#platform';
import { type GiftCard, isPlatformStaff } from '#records';
import { stateOf } from '#records/giftcards';
import { askOnce, Dialogs, Messages, tellFailure, useIcons } from '#ui';
import { UiModule } from '#ui/controls';
import { EXPIRED, GiftcardService } from '..';
import { type ListFilter, ListHeadComponent } from '../../list-head.component';
import { loyaltyGuideModal } from '../../loyalty-guide/opening';
import { ACTIVATE, DEACTIVATE, deactivated } from './alerts';
import { CardFaceComponent } from './card-face.component';
import { checkModal, historyModal, morePopover, settingModal } from './dialogs';
import { type CardClass, cardsMatching, classOf, customSort, type ListedCard, summaryOf } from './listing';

useIcons({ settings });

const SEARCH_MS = 400;
/**
 * Used both before a scroll adds cards and between the steps of fillScreen.
 */
const SCROLL_MS = 200;
const MORE_CARDS = 4;
/** One digit finds thousands of cards, so a search is drawn in slices too. */
const FOUND_AT_ONCE = 24;

const filters: ListFilter<CardClass>[] = [
  { text: 'Activated', value: 'activated', color: 'success', icon: 'checkmark' },
  { text: 'Deactivated', value: 'deactivated', color: 'danger', icon: 'close' },
  { text: 'Unissued', value: 'unissued', color: 'medium', icon: 'remove' },
];

/** The page's fields for each view: its cards, and how many of them are drawn. */
const views = {
  all: { cards: 'giftcardList', size: 'defaultResentSize' },
  activated: { cards: 'activatedGiftcardList', size: 'defaultActivatedRecentSize' },
  deactivated: { cards: 'deactivatedGiftcardList', size: 'defaultDeactivatedRecentSize' },
  unissued: { cards: 'unissuedGiftcardList', size: 'defaultUnissuedRecentSize' },
  found: { cards: 'found', size: 'foundSize' },
} as const;

/** The gift cards that the current shop accepts. */
@Component({
  selector: 'app-giftcard',
  imports: [UiModule, IonInfiniteScroll, IonInfiniteScrollContent, IonSearchbar, ListHeadComponent, CardFaceComponent],
  templateUrl: './giftcard.page.html',
  styleUrl: '../../card-list.scss',
})
export class GiftcardPage implements OnInit {
  /** All but the unissued cards. */
  giftcardList: ListedCard[] = [];
  activatedGiftcardList: ListedCard[] = [];
  deactivatedGiftcardList: ListedCard[] = [];
  unissuedGiftcardList: ListedCard[] = [];
  /**
   * How many cards each view draws at first. The sizes only grow, and a reload keeps them, so the
   * user does not lose the place in a long list.
   */
  defaultResentSize = 6;
  defaultActivatedRecentSize = 5;
  defaultDeactivatedRecentSize = 5;
  defaultUnissuedRecentSize = 5;
  summary = summaryOf([]);
  /**
   * Goes to 'failed' only while nothing has been loaded; later failures leave it at 'loaded'.
   */
  state: 'loading' | 'loaded' | 'failed' = 'loading';
  viewGiftcardMode: CardClass | null = null;
  searchMode = false;
  searchKeyword = '';
  /** Up to this width the filters are chosen from a sheet. */
  readonly dividingPoint = 500;

  protected readonly filters = filters;
  /** Stands in place of all cards after a search. */
  private found?: ListedCard[];
  foundSize = FOUND_AT_ONCE;
  @ViewChild(IonContent) private content?: IonContent;
  private readonly held = new Held(inject(DestroyRef));
  private readonly gv = inject(GlobalVarService);
  private readonly giftcardService = inject(GiftcardService);
  private readonly messages = inject(Messages);
  private readonly dialogs = inject(Dialogs);
  private readonly nav = inject(NavController);

  get isPlatformStaff() {
    return isPlatformStaff(this.gv.user);
  }

  get deviceWidth() {
    return globalThis.innerWidth;
  }

  /** What is drawn of the present view. */
  get recentGiftcardList() {
    // A size beyond the end is harmless, as slice stops at the last card.
    return this.cards.slice(0, this[this.view.size]);
  }

  private get view() {
    // A chosen class wins over a search result, which comes back when the filter is released.
    return views[this.viewGiftcardMode ?? (this.found ? 'found' : 'all')];
  }

  private get cards() {
    return this[this.view.cards] ?? [];
  }

  ngOnInit() {
    // Without a shop there is nothing to list, so the user is sent home.
    if (this.gv.user?.shopkey) void this.getGiftcardList();
    else void this.nav.navigateRoot('/home');
  }

  goBack() {
    void this.nav.navigateBack('/home');
  }

  // The list

  async getGiftcardList() {
    try {
      const cards = customSort(await this.held.latest('cards', this.giftcardService.list()));
      // One moment for all cards, so that a card expiring during the loop cannot land in two
      // classes or in none.
      const now = new Date();
      // filter keeps the order, so the lists stay sorted as customSort left them.
      const ofClass = (...classes: CardClass[]) => cards.filter(card => classes.includes(classOf(card, now)));
      this.giftcardList = ofClass('activated', 'deactivated');
      this.activatedGiftcardList = ofClass('activated');
      this.deactivatedGiftcardList = ofClass('deactivated');
      this.unissuedGiftcardList = ofClass('unissued');
      this.summary = summaryOf(cards);
      // The hits of an earlier search hold the old card objects, so they are dropped with the old
      // lists.
      this.found = undefined;
      this.state = 'loaded';
      this.fillScreen();
    } catch (error) {
      // A failed refresh leaves the old cards on screen with a message; only a failed first load
      // replaces them with the failed state.
      if (this.state === 'loaded') tellFailure(this.messages, 'The list was not refreshed.', error);
      else this.state = 'failed';
    }
  }

  async loadData(trigger: { complete(): unknown }) {
    await this.held.wait('scroll', SCROLL_MS);
    this.showMore();
    // Called after the size has grown, which ends the infinite scroll's waiting state.
    trigger.complete();
  }

  async changeViewList(tapped: CardClass) {
    // On a narrow screen, up to 500 wide, the tapped class is ignored and the sheet asks instead.
    // On a wider one, a second tap on the same class releases it.
    if (this.deviceWidth <= this.dividingPoint) await this.changeViewListSelect();
    else this.viewGiftcardMode = tapped === this.viewGiftcardMode ? null : tapped;
    this.fillScreen();
  }

  async changeViewListSelect() {
    const buttons = [...filters.map(({ text, value }) => ({ text, value })), { text: 'Release Filter', value: null }, 'Cancel'] as const;
    const chosen = await askOnce(this.held, 'filter', () => this.messages.sheet({ header: 'Filter', buttons }));
    // null is a real choice here, 'Release Filter'. Only undefined, which means no answer, and
    // 'Cancel' leave the filter as it was.
    if (chosen !== undefined && chosen !== 'Cancel') this.viewGiftcardMode = chosen;
  }

  changeSearchMode() {
    this.searchMode = !this.searchMode;
  }

  searchGiftcard() {
    // The keyword is read after the delay, so the search uses what the field holds by then.
    this.held.after('search', SEARCH_MS, () => {
      this.viewGiftcardMode = null;
      // An empty keyword gives undefined, not an empty list, and so brings back the view of all
      // cards. giftcardList lacks the unissued cards, hence the second list.
      this.found = this.searchKeyword ? cardsMatching([...this.giftcardList, ...this.unissuedGiftcardList], this.searchKeyword) : undefined;
      this.foundSize = FOUND_AT_ONCE;
      this.fillScreen();
    });
  }

  // A card

  async openGiftcardModal(giftcard?: ListedCard) {
    // Without a card the state is undefined, both refusals are passed over, and the dialog opens
    // empty.
    const state = giftcard && stateOf(giftcard, new Date());
    if (state === 'expired') return void this.messages.alert(EXPIRED);
    if (state === 'deactivated') return void this.messages.alert(deactivated());
    const { data } = await this.dialogs.open(this.held, checkModal, { giftcard });
    // The dialog asks for this after any try that was sent, even if its answer was lost.
    if (data?.reload) await this.getGiftcardList();
  }

  async changeActivateStatus(card: ListedCard) {
    if (card.isActivated) {
      // Both questions share the key 'status', so that they count as one for askOnce.
      const answer = await askOnce(this.held, 'status', () => this.messages.chooseAnd(DEACTIVATE));
      if (answer) await this.storeStatus(card, { isActivated: false, deactivatedDetail: answer.chosen });
    } else if (await askOnce(this.held, 'status', () => this.messages.confirm(ACTIVATE))) {
      // null overwrites the reason of the earlier deactivation.
      await this.storeStatus(card, { isActivated: true, deactivatedDetail: null });
    }
  }

  openGiftcardHistory(giftcard: ListedCard) {
    void this.dialogs.open(this.held, historyModal, { giftcard });
  }

  openSettingPopover(giftcard: ListedCard, event: Event) {
    void this.dialogs.open(this.held, morePopover, { giftcard }, { event });
  }

  openGiftcardSetting() {
    void this.dialogs.open(this.held, settingModal, {});
  }

  openLoyaltyGuide(value: string) {
    void this.dialogs.open(this.held, loyaltyGuideModal, { value });
  }

  /** The card keeps its place among all cards, and comes first in its new class. */
  private async storeStatus(card: ListedCard, status: Pick<GiftCard, 'isActivated' | 'deactivatedDetail'>) {
    try {
      // Nothing on the page changes before this has succeeded, so a refusal leaves the card as it
      // was.
      await this.giftcardService.updateBarcode(card.id, status);
    } catch (error) {
      return tellFailure(this.messages, `The gift card was not ${status.isActivated ? 'activated' : 'deactivated'}.`, error);
    }
    // A new object, not a change in place, so that the card's tile gets a new input and computes
    // its colour and marks again.
    const changed = { ...card, ...status };
    const replaced = (cards: ListedCard[]) => cards.map(other => (other.id === card.id ? changed : other));
    const others = (cards: ListedCard[]) => cards.filter(({ id }) => id !== card.id);
    this.giftcardList = replaced(this.giftcardList);
    // Taken out of both classes before it is put in front of one. An expired card that is
    // deactivated is already in that list and would otherwise appear twice.
    this.activatedGiftcardList = others(this.activatedGiftcardList);
    this.deactivatedGiftcardList = others(this.deactivatedGiftcardList);
    (status.isActivated ? this.activatedGiftcardList : this.deactivatedGiftcardList).unshift(changed);
    // Stays undefined when there is no search; an empty array would show the search view.
    this.found &&= replaced(this.found);
    // Only the count depends on the status. The sums cover deactivated cards as well and need no
    // change.
    this.summary.numOfGiftCard += status.isActivated ? 1 : -1;
  }

  private showMore() {
    // Raises the size of the present view alone: the view of all cards goes from 6 to 10 to 14, a
    // search from 24 to 48.
    this[this.view.size] += this.view === views.found ? FOUND_AT_ONCE : MORE_CARDS;
  }

  /** A list that is shorter than the screen cannot be scrolled, and so would never grow. */
  private fillScreen() {
    // The delay lets the cards just added be drawn before the height is measured.
    this.held.after('fill', SCROLL_MS, async () => {
      const scroller = await this.content?.getScrollElement();
      // Ends when there is no visible height to fill, when the content is taller than the screen
      // and can be scrolled, or when the whole list is drawn. The last test is what stops a short
      // list from going round for ever.
      if (!scroller?.clientHeight || scroller.scrollHeight > scroller.clientHeight || this[this.view.size] >= this.cards.length) return;
      this.showMore();
      this.fillScreen();
    });
  }
}
