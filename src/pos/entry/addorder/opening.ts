import type { StorageKey } from '#platform';
import { modal } from '#ui';
import type { Destination } from './destination';
import type { EntryScreen } from './entry-screen';

export const addorderModal = modal(() => import('./addorder.page').then(m => m.AddorderPage), {
  id: 'addorder',
  cssClass: 'fullcover_modal safeTop overflowhidden',
  animated: false,
});

/** What the screen is opened for. */
export type Errand = Partial<
  Pick<Destination, 'order' | 'modifying' | 'pickup' | 'tableno' | 'selectedtableName' | 'pax'> &
    Pick<EntryScreen, 'splitview' | 'viewmode'>
>;

/** After a new order was placed: its table, which need not be the one selected on the board, and whether its timer is to start. */
export interface EntryResult {
  tableno: number | null;
  timerStart: boolean;
}

export type MainAction = 'placeorder' | 'checkout';
export type TitleFunction = 'searchmenu' | 'scrolltop';

/** How staff like order entry on this device. */
export const entryKeys = {
  viewmode: { name: 'addorder_viewmode' } as StorageKey<'image'>,
  columns: { name: 'addorder_columns' } as StorageKey<number>,
  titfunc: { name: 'titfunc' } as StorageKey<TitleFunction>,
  mainAction: { name: 'mainAddorderAction' } as StorageKey<MainAction>,
  splitview: { name: 'splitview' } as StorageKey<boolean>,
  panelsizes: { name: 'panelsize_addorder' } as StorageKey<{ shopkey: string; panelwidth: number }[]>,
};

/** Comes back from the pay page to an order entry that was waiting out of view. */
export function bringBack(frame: HTMLElement) {
  frame.classList.remove('hidetemp', 'overlay-hidden');
}

/** Ionic lets go of the focus and the back button for an overlay that it takes as hidden. */
export function setAside(frame: HTMLElement) {
  frame.classList.add('hidetemp', 'overlay-hidden');
  document.querySelector('ion-router-outlet')?.removeAttribute('aria-hidden');
}
