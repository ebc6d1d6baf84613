import { formatDate } from '@angular/common';
import { modal } from '..';

export const datepickerModal = modal(() => import('./datepicker.component').then(m => m.DatepickerComponent), { cssClass: 'auto-height' });

/** A day as the calendar takes and gives it. */
export const isoDate = (date: Date) => formatDate(date, 'yyyy-MM-dd', 'en-US');
