import type { CloudFunction, Handler } from '../function';

const tellTime: Handler = (_input, { now }) => ({ serverTime: now.toISOString() });

export const getServerTime: CloudFunction = { call: tellTime, get: tellTime };
