export { CardFieldsComponent } from './card-fields.component';
export { CardSearch } from './card-search';
