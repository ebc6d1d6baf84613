import { modal } from '#ui';

/** Empty for a plain sign-in. */
export type SigninType = '' | 'driver' | 'shop';

export const signinModal = modal(() => import('./signin.page').then(m => m.SigninPage), {
  cssClass: 'auto-height signin',
  backdropDismiss: false,
  keyboardClose: false,
});
