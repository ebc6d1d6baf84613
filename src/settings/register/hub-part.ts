import { inject } from '@angular/core';
import { Database } from '#platform';
import { Questions } from './questions';
import { Settings } from './settings';

/** What every part of the hub needs: the settings and the questions, which the page provides, and the database. */
export abstract class HubPart {
  readonly settings = inject(Settings);
  readonly questions = inject(Questions);
  readonly db = inject(Database);
}
