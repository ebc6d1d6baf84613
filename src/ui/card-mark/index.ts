export { CardMarkComponent } from './card-mark.component';
