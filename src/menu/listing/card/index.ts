export { MenuCardComponent } from './menu-card.component';
