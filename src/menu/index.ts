export type { EditorResult, ListedItem } from './addmenu/editor-inputs';
export type { CountedOption, CustomOptionResult } from './customoption/slots';

export const loadAddmenuPage = () => import('./addmenu/addmenu.page').then(m => m.AddmenuPage);
export const addmenuFrame = { cssClass: 'panel_modal', backdropDismiss: false, keyboardClose: false };

export const loadCustomoptionPage = () => import('./customoption/customoption.page').then(m => m.CustomoptionPage);
/** The shop's settings, where a tap beside it may close it, add `backdropDismiss: true`. */
export const customoptionFrame = { cssClass: 'panel_modal', backdropDismiss: false };
export { type ChoiceAddress, setChoiceSoldout } from './choice-soldout';

export const loadReorderitemComponent = () => import('./reorderitem/reorderitem.component').then(m => m.ReorderitemComponent);
