import { platformBrowser } from '@angular/platform-browser';
import { AppModule } from './app/app.module';

// The control kit takes settings from the address, such as where its icons are, and any page can send people here with its own.
if ([...new URLSearchParams(location.search).keys()].some(name => name.startsWith('ionic:')))
  history.replaceState(null, '', location.pathname);

platformBrowser()
  .bootstrapModule(AppModule)
  .catch(error => console.error(error));
