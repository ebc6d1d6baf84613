export { FormattedTextPipe } from './formatted-text.pipe';
export { harmlessHtml } from './harmless-html';
