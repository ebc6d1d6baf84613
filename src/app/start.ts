import { platformBrowser } from '@angular/platform-browser';
import { ignoreStrayTaps } from '#ui';
import { AppModule } from './app.module';

ignoreStrayTaps();

platformBrowser()
  .bootstrapModule(AppModule)
  .catch(error => console.error(error));
