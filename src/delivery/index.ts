export const loadTipsPage = () => import('./tips/tips.page').then(m => m.TipsPage);
