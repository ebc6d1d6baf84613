import { globe } from 'ionicons/icons';
import type { TenderType } from '#records';
import { useIcons } from '#ui';

useIcons({ globe });

/** In the order in which they are listed. */
export const payTypes: { type: TenderType; label: string; icon: string }[] = [
  { type: 'Cash', label: 'Cash', icon: 'cash' },
  { type: 'Card', label: 'Card', icon: 'card' },
  { type: 'AppPaid', label: 'App-Paid', icon: 'globe' },
  { type: 'GiftCard', label: 'GiftCard', icon: 'gift' },
  { type: 'Voucher', label: 'Voucher', icon: 'ticket' },
];
