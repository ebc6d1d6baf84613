import { inject } from '@angular/core';
import { Messages } from '#ui';

/** The messages with the habits of the booking screens. */
export const bookingMessages = () => inject(Messages).withDefaults({ toast: { duration: 1800 } });
