export { fetchHallScreen, hallscreenModal } from './hallscreen/opening';
