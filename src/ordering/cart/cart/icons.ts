import { alertCircleOutline, bagOutline, calendar, flash, location, sadOutline, storefront } from 'ionicons/icons';
import { useIcons } from '#ui';

useIcons({ alertCircleOutline, bagOutline, calendar, flash, location, sadOutline, storefront });
