export { GiftcardFieldsComponent } from './giftcard-fields.component';
export { CardSearch } from './card-search';
