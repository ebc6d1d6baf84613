import type { Backend } from '../function';
import { confirmFinish, scanAttendance } from './attendance';

export const backoffice: Backend = { functions: { scanAttendance, confirmFinish } };
