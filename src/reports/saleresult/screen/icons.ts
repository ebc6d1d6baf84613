/*
 * Passes the icons to useIcons when the module is loaded, which happens once however often it is
 * imported.
 */
import {
  arrowUp,
  caretDown,
  closeOutline,
  documentOutline,
  download,
  home,
  journalOutline,
  mail,
  openOutline,
  printOutline,
  readerOutline,
  receiptOutline,
  refresh,
  repeat,
} from 'ionicons/icons';
import { useIcons } from '#ui';

useIcons({
  arrowUp,
  caretDown,
  closeOutline,
  documentOutline,
  download,
  home,
  journalOutline,
  mail,
  openOutline,
  printOutline,
  readerOutline,
  receiptOutline,
  refresh,
  repeat,
});
