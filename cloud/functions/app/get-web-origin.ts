import { settings } from '../../settings';
import type { CloudFunction } from '../function';
import { webOriginOf } from '../web-origin';

/** For the codes and links that the app hands out itself. One that the operator has not chosen may be less good than the app's own address. */
export const getWebOrigin: CloudFunction = {
  get: (_input, context) => ({ origin: webOriginOf(context), isChosen: !!settings.webOrigin }),
};
