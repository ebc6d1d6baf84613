import { fetchMenuAhead } from './platform/head-start';

// The control kit takes settings from the address, such as where its icons are, and any page can send people here with its own.
if ([...new URLSearchParams(location.search).keys()].some(name => name.startsWith('ionic:')))
  history.replaceState(null, '', location.pathname);

// This script has the SDK, which connects while the phone still fetches the app.
import('./app/start').catch(error => console.error(error));
fetchMenuAhead(location.pathname);
