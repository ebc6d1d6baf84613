export { CornerMenuComponent } from './corner-menu.component';
