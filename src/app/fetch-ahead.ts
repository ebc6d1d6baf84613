import { Injectable } from '@angular/core';
import type { PreloadingStrategy, Route } from '@angular/router';
import { catchError, EMPTY, type Observable } from 'rxjs';

/** Route data of a screen that a till must still open when the network is gone: it is fetched as soon as its parent is open. */
export const fetchedAhead = { fetchedAhead: true };

@Injectable({ providedIn: 'root' })
export class FetchAhead implements PreloadingStrategy {
  preload(route: Route, load: () => Observable<unknown>) {
    return route.data?.['fetchedAhead'] ? load().pipe(catchError(() => EMPTY)) : EMPTY;
  }
}
