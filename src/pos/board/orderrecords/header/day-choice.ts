import { businessDay } from '#records';
import { popover } from '#ui';
import { datepickerModal, isoDate } from '#ui/datepicker';
import type { Board } from '../../board';
import * as events from '../events';
import { DateviewComponent } from './dateview.component';

const dateviewPopover = popover(() => Promise.resolve(DateviewComponent), { cssClass: 'wide' });

export async function dateView(board: Board, event?: Event) {
  const { resettime, finalStart, finalEnd, shownext } = board;
  const inputs = { resettime, finalStart, finalEnd, shownext };
  const { role } = await board.dialogs.open(board.heldInView, dateviewPopover, inputs, { event });
  if (role === 'prev') board.yesterday();
  if (role === 'next') board.tomorrow();
  if (role === 'calendar') await board.openDatepicker();
  if (role === 'refresh') {
    events.resized(board);
    board.start();
    board.presentToast('Refreshed Screen');
  }
}

export async function openDatepicker(board: Board) {
  const inputs = { shown: isoDate(board.finalStart), latest: isoDate(businessDay(new Date(), board.resettime).start) };
  const { data } = await board.dialogs.open(board.heldInView, datepickerModal, inputs);
  if (data) board.dateSelected(data);
}
