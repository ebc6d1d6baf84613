import {
  car,
  cardOutline,
  documentText,
  documentTextOutline,
  informationCircleOutline,
  statsChart,
  timeOutline,
  wallet,
} from 'ionicons/icons';
import { useIcons } from '#ui';

useIcons({ car, cardOutline, documentText, documentTextOutline, informationCircleOutline, statsChart, timeOutline, wallet });
