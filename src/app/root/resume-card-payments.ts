import { inject, Injector } from '@angular/core';
import { DeviceStorage } from '#platform';
import { deviceKeys } from '../device-keys';

/** A customer who left while paying is told what became of it. Nobody else fetches the code for that, and the start waits for none of it. */
export function resumeCardPayments() {
  const injector = inject(Injector);
  inject(DeviceStorage)
    .get(deviceKeys.openPayments)
    .then(async open => open && injector.get((await import('#ordering/cart/card')).OpenPayments).resume())
    .catch(error => console.warn('An open card payment waits for the next start.', error));
}
