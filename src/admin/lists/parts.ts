/*
 * Gathers what a searchable list page needs, so that it can put one tuple in its component imports
 * and take the matching types from the same place.
 */
import { IonRefresher } from '@ionic/angular/ion-refresher';
import { IonRefresherContent } from '@ionic/angular/ion-refresher-content';
import { IonSearchbar } from '@ionic/angular/ion-searchbar';
import { AdminHeaderComponent } from './admin-header.component';
import { ListFootComponent } from './list-foot.component';

export type { Tab } from './admin-header.component';
export { type Listing, PagedList } from './paged-list';

/** What a page with a searchable list is made of. */
export const ListParts = [AdminHeaderComponent, ListFootComponent, IonRefresher, IonRefresherContent, IonSearchbar] as const;

/**
 * Structural, so whatever has a complete() fits.
 */
export interface Refresher {
  complete(): unknown;
}
