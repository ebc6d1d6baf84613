export { Person, plainText } from './people';
