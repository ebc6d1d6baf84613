export const loadAcartPage = () => import('./acart.page').then(m => m.AcartPage);
