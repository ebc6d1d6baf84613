import type { CategoryorderComponent } from '../categoryorder.component';
import type { CategoryEntry } from '../entries';

export function addAlert(entry: CategoryEntry) {
  entry.alert = { type: 'information', title: '', message: '' };
  entry.alertOpened = true;
}

/** An alert that is closed without a word in it goes away. */
export function toggleAlert(entry: CategoryEntry) {
  entry.alertOpened = !entry.alertOpened;
  if (!entry.alertOpened && !entry.alert?.title && !entry.alert?.message) delete entry.alert;
}

export async function removeAlert(manager: CategoryorderComponent, entry: CategoryEntry) {
  if (!(await manager.messages.confirm({ header: 'Delete Alert', message: entry.alert?.title ?? '', ok: 'Delete' }))) return;
  delete entry.alert;
  delete entry.alertOpened;
}
