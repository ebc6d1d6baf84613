import { alarmOutline, bookmark, calendarOutline, caretDown, caretUp, chatboxEllipses, closeOutline, timeOutline } from 'ionicons/icons';
import { customEdit } from '#ui';

export const smsIcons = {
  alarmOutline,
  bookmark,
  calendarOutline,
  caretDown,
  caretUp,
  chatboxEllipses,
  closeOutline,
  customEdit,
  timeOutline,
};
