import { arrowUp, caretDown, download, home, mail, openOutline, refresh, repeat } from 'ionicons/icons';
import { useIcons } from '#ui';

useIcons({ arrowUp, caretDown, download, home, mail, openOutline, refresh, repeat });
