import type { ModalOptions } from '#ui';

/** Empty for a plain sign-in. */
export type SigninType = '' | 'driver' | 'shop';

export const loadSigninPage = () => import('./signin.page').then(m => m.SigninPage);

export const signinFrame: ModalOptions = { cssClass: 'auto-height signin', backdropDismiss: false, keyboardClose: false };
