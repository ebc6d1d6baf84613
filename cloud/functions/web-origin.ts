import { settings } from '../settings';
import type { Context } from './function';

/** How guests reach the app, for the links in text messages. */
export const webOriginOf = ({ functionsBase }: Pick<Context, 'functionsBase'>) => settings.webOrigin || new URL(functionsBase).origin;
