import { platformBrowser } from '@angular/platform-browser';
import { ignoreStrayTaps, keepTranslatedTextsCurrent } from '#ui';
import { AppModule } from './app.module';

ignoreStrayTaps();
keepTranslatedTextsCurrent();

platformBrowser()
  .bootstrapModule(AppModule)
  .catch(error => console.error(error));
