/*
 * Hands the icons of the cash screens to `useIcons` when imported.
 */
import { createOutline, fileTrayOutline, openOutline, refresh, removeCircle, repeatOutline } from 'ionicons/icons';
import { useIcons } from '#ui';

useIcons({ createOutline, fileTrayOutline, openOutline, refresh, removeCircle, repeatOutline });
