/*
 * Hands the listed icons to `useIcons` as soon as the module is loaded. It exports nothing, so it
 * is imported for this effect alone.
 */
import {
  arrowForward,
  chevronDownCircleOutline,
  chevronUpCircleOutline,
  closeOutline,
  createOutline,
  homeOutline,
  informationCircleOutline,
  notificationsOff,
  optionsOutline,
  searchOutline,
  settingsOutline,
  timerOutline,
} from 'ionicons/icons';
import { useIcons } from '#ui';

useIcons({
  arrowForward,
  chevronDownCircleOutline,
  chevronUpCircleOutline,
  closeOutline,
  createOutline,
  homeOutline,
  informationCircleOutline,
  notificationsOff,
  optionsOutline,
  searchOutline,
  settingsOutline,
  timerOutline,
});
