import { dateText } from '#ui/date-text';
import { modal } from '..';

export const datepickerModal = modal(() => import('./datepicker.component').then(m => m.DatepickerComponent), { cssClass: 'auto-height' });

/** A day as the calendar takes and gives it. */
export const isoDate = (date: Date) => dateText(date, 'yyyy-MM-dd');
