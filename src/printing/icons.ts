import { bluetooth, link, list, printOutline, settings, wifi } from 'ionicons/icons';
import { useIcons } from '#ui';

useIcons({ bluetooth, link, list, printOutline, settings, wifi });
