import { arrowBack, arrowUndoOutline, backspaceOutline, bookmark, bookmarkOutline, calculator, chevronDownOutline, chevronUpOutline, cut, fileTrayOutline, gitBranch, keypad, mail, pricetag, refresh, star, swapHorizontal } from 'ionicons/icons';
import { useIcons } from '#ui';

useIcons({ arrowBack, arrowUndoOutline, backspaceOutline, bookmark, bookmarkOutline, calculator, chevronDownOutline, chevronUpOutline, cut, fileTrayOutline, gitBranch, keypad, mail, pricetag, refresh, star, swapHorizontal });
