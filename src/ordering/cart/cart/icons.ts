import { bagOutline, calendar, flash, location, sadOutline, storefront } from 'ionicons/icons';
import { useIcons } from '#ui';

useIcons({ bagOutline, calendar, flash, location, sadOutline, storefront });
