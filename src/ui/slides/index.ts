export type { SlideOptions } from './engine';
export { SlidesComponent } from './slides.component';
