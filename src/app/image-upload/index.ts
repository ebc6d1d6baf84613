export { ImageUploadService } from './image-upload.service';
