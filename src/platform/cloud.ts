import { inject, Injectable, NgZone } from '@angular/core';
import { CloudClients, clientsOfThisDevice } from './cloud-clients';

/** The SDK's clients of both projects. Only `platform/` touches them. */
@Injectable({
  providedIn: 'root',
  // The sign-in client looks into its storage every 800 ms, which must not have the app checked each time.
  useFactory: () => inject(NgZone).runOutsideAngular(clientsOfThisDevice),
})
export class Cloud extends CloudClients {}
