export type { EditorResult } from './addmenu/editor-inputs';
export type { CountedOption, CustomOptionResult } from './customoption/slots';

export const loadAddmenuPage = () => import('./addmenu/addmenu.page').then(m => m.AddmenuPage);
export const addmenuFrame = { cssClass: 'panel_modal wide max_height', backdropDismiss: false, keyboardClose: false };

export const loadCustomoptionPage = () => import('./customoption/customoption.page').then(m => m.CustomoptionPage);
/** The shop's settings, where a tap beside it may close it, add `backdropDismiss: true`. */
export const customoptionFrame = { cssClass: 'panel_modal', backdropDismiss: false };
export { type ChoiceAddress, setChoiceSoldout } from './choice-soldout';

export const loadReorderitemComponent = () => import('./reorderitem/reorderitem.component').then(m => m.ReorderitemComponent);

export type { CategoryManagerResult, SavedCategories } from './categoryorder/manager-inputs';
export const loadCategoryorderComponent = () => import('./categoryorder/categoryorder.component').then(m => m.CategoryorderComponent);
/** A tap beside it would throw away what was typed. */
export const categoryorderFrame = { cssClass: 'panel_modal', backdropDismiss: false };

export const loadPlateitemPage = () => import('./plateitem/plateitem.page').then(m => m.PlateitemPage);
export const plateitemFrame = { cssClass: 'panel_modal', backdropDismiss: false };
