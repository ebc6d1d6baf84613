export { alarmOutline, bookmark, calendarOutline, caretDown, caretUp, chatboxEllipses, closeOutline, timeOutline } from 'ionicons/icons';
export { customEdit } from '#ui';
