/*
 * Hands the listed icons to `useIcons` once, when the module is first loaded.
 */
import { arrowDown, arrowUp, camera, copyOutline, disc, link, pricetag, settings, swapHorizontal, unlink } from 'ionicons/icons';
import { useIcons } from '#ui';

useIcons({ arrowDown, arrowUp, camera, copyOutline, disc, link, pricetag, settings, swapHorizontal, unlink });
