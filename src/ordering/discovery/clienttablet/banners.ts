import type { ClientTabletOptions } from '#records';
import type { SlideOptions } from '#ui/slides';

export const slideOptions: SlideOptions = { autoplay: 10_000, loop: true };

export const bannersOf = ({ banner }: ClientTabletOptions) => (banner ?? []).flatMap(entry => entry?.img?.url || []);
