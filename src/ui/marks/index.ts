export { labelsOf, MarksComponent } from './marks.component';
