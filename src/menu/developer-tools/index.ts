export { DeveloperToolsService } from './developer-tools.service';
