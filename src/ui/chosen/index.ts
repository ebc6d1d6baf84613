export { ChosenDirective } from './chosen.directive';
