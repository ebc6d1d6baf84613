/*
 * Sets up tap, translation and digit handling before starting AppModule, and logs a failed start.
 */
import { platformBrowser } from '@angular/platform-browser';
import { ignoreStrayTaps, keepTranslatedTextsCurrent, readArabicDigits } from '#ui';
import { AppModule } from './app.module';

ignoreStrayTaps();
keepTranslatedTextsCurrent();
readArabicDigits();

platformBrowser()
  .bootstrapModule(AppModule)
  .catch(error => console.error(error));
