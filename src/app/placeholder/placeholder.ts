import type { Route } from '@angular/router';

/** The own route of a page module whose screen is not built yet. */
export const placeholder = (heading: string): Route => ({
  path: '',
  data: { heading },
  loadComponent: () => import('./placeholder.page').then(m => m.PlaceholderPage),
});
