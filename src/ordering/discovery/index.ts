export const loadTableorderPage = () => import('./tableorder/tableorder.page').then(m => m.TableorderPage);
