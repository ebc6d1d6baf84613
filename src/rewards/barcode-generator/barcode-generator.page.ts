import { Component, DestroyRef, inject } from '@angular/core';
import { IonSearchbar } from '@ionic/angular/ion-searchbar';
import { NavController } from '@ionic/angular/nav-controller';
import { GlobalVarService } from '#app';
import { Database, type Doc, Held } from '#platform';
import { LongLists } from '#platform/long-lists';
import { addDays, type Condition, type GiftCard, giftcardPath, giftcardsPath, midnightOf } from '#records';
import { generateBarcodeNumber, generateCVV } from '#records/giftcards';
import { shopsMatching } from '#records/shop-search';
import { askOnce, Messages, tellFailure } from '#ui';
import { UiModule } from '#ui/controls';
import { ShopChoiceComponent } from '../giftcards/shop-choice.component';

const CARDS_IN_A_BATCH = 500;
const MOST_SHOPS = 200;

interface FoundShop {
  id: string;
  name: string;
  /** Its cards, the oldest first. */
  barcodes: Doc<GiftCard>[];
}

/** What goes to the printer of the cards. */
const barcodeListText = (cards: GiftCard[]) =>
  cards
    .filter(({ shopnames }) => shopnames)
    .map((card, at) => `${at + 1}. Barcode Number: ${card.barcodeNumber}\nCVV : ${card.cvv}\n${card.shopnames?.join(', ')}\n`)
    .join('');

/** The platform's staff make unissued cards here. One card is good at all the shops that are chosen. */
@Component({
  selector: 'app-barcode-generator',
  imports: [UiModule, IonSearchbar, ShopChoiceComponent],
  templateUrl: './barcode-generator.page.html',
  styleUrl: './barcode-generator.page.scss',
})
export class BarcodeGeneratorPage {
  searchStr = '';
  shopList: FoundShop[] = [];
  selectedShopList: FoundShop[] = [];

  private readonly held = new Held(inject(DestroyRef));
  private readonly gv = inject(GlobalVarService);
  private readonly db = inject(Database);
  private readonly longLists = inject(LongLists);
  private readonly messages = inject(Messages);
  private readonly nav = inject(NavController);

  get isAllowed() {
    return !!this.gv.user?.admin && !!this.gv.user.developer;
  }

  get shopkeys() {
    return this.selectedShopList.map(({ id }) => id);
  }

  get selectedShopName() {
    return this.selectedShopList.map(({ name }) => name).join(', ');
  }

  goBack() {
    void this.nav.navigateBack('/home');
  }

  async getData(text: string) {
    this.searchStr = text;
    this.shopList = [];
    const query = this.isAllowed && shopsMatching(text, MOST_SHOPS);
    try {
      const shops = await this.held.latest('search', query ? this.db.list(query) : Promise.resolve([]));
      this.shopList = shops.map(({ id, data }) => ({ id, name: data.name ?? '', barcodes: [] }));
      await Promise.all(this.shopList.map(async shop => (shop.barcodes = await this.cardsWhere(['shopkeys', 'array-contains', shop.id]))));
    } catch (error) {
      tellFailure(this.messages, 'The search failed.', error);
    }
  }

  selectShop(shop: FoundShop) {
    const others = this.selectedShopList.filter(({ id }) => id !== shop.id);
    this.selectedShopList = others.length < this.selectedShopList.length ? others : [...others, shop];
  }

  async getBarcodeNumber() {
    const answer = await askOnce(this.held, 'quantity', () =>
      this.messages.form({
        header: 'Get Barcode',
        message: 'Enter the number of barcodes you want to generate in this field.',
        fields: { number: { type: 'number', placeholder: 'Quantity of gift card you want to generate \n eg) 1, 2, ... , 500' } },
        buttons: ['Cancel', 'Generate'],
      }),
    );
    if (!answer) return;
    const quantity = Math.ceil(Number(answer.values.number));
    const missing = await this.messages.while(this.generateBarcodeAll(quantity));
    if (missing)
      await this.messages.alert({
        header: 'Get Barcode',
        message: `${missing} of ${quantity} gift cards were not confirmed. Check the connection, and see the list for those that were made.`,
      });
    await this.getBarcodeNumList(this.shopkeys);
  }

  /** Stops at the first batch that is not stored, and tells how many cards are missing then. */
  async generateBarcodeAll(quantity: number): Promise<number> {
    const shops = { shopkeys: this.shopkeys, shopnames: this.selectedShopList.map(({ name }) => name) };
    for (let left = quantity; left > 0; left -= CARDS_IN_A_BATCH) {
      const cards = Array.from({ length: Math.min(left, CARDS_IN_A_BATCH) }, () => ({
        id: this.db.newId(),
        barcodeNumber: generateBarcodeNumber(),
        cvv: generateCVV(),
      }));
      // A transaction is never queued: no card is listed for printing that the server does not have.
      const storing = this.db.transaction(async transaction => {
        for (const { id, ...card } of cards)
          transaction.set(giftcardPath(id), { ...card, ...shops, isActivated: false, createdAt: new Date() });
      });
      if (await storing.catch(() => 'failed')) return left;
    }
    return 0;
  }

  /** Today's cards: those of these shops, or of all. */
  async getBarcodeNumList(shopkeys?: string[]) {
    if (!this.isAllowed) return;
    try {
      const list = barcodeListText(await this.cardsOfToday(shopkeys));
      if (!list) return;
      const fields = { list: { type: 'textarea', value: list } } as const;
      const buttons = [{ text: 'Cancle', role: 'cancel' }] as const;
      await askOnce(this.held, 'list', () =>
        this.messages.form({ header: 'Barcode List', cssClass: 'wide textarea_size3', fields, buttons }),
      );
    } catch (error) {
      tellFailure(this.messages, 'The list could not be read.', error);
    }
  }

  private async cardsOfToday(shopkeys?: string[]) {
    const today = midnightOf(new Date());
    const cards = await this.cardsWhere(['createdAt', '>=', today], ['createdAt', '<', addDays(today, 1)]);
    return cards.map(({ data }) => data).filter(card => !shopkeys || card.shopkeys?.some(key => shopkeys.includes(key)));
  }

  private cardsWhere(...where: Condition<GiftCard>[]) {
    return this.longLists.list({ collection: giftcardsPath, where, orderBy: ['createdAt'] });
  }
}
