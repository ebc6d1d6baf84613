import {
  chatboxEllipses,
  flash,
  image,
  imageOutline,
  peopleOutline,
  settingsOutline,
  swapHorizontal,
  swapVertical,
  time,
} from 'ionicons/icons';
import { useIcons } from '#ui';

useIcons({ chatboxEllipses, flash, image, imageOutline, peopleOutline, settingsOutline, swapHorizontal, swapVertical, time });
