import type { Backend } from '../function';
import { emailsendcall } from './emailsendcall';

export const ordering: Backend = {
  functions: { emailsendcall },
};
