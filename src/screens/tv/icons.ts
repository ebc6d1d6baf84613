import { arrowDown, arrowUp, cloudUploadOutline, play, refresh, saveOutline, settingsOutline } from 'ionicons/icons';
import { useIcons } from '#ui';

useIcons({ arrowDown, arrowUp, cloudUploadOutline, play, refresh, saveOutline, settingsOutline });
