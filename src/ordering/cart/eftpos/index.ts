export { TyroService } from './tyro.service';
